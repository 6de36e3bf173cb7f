import { useEffect, useState } from 'react'
import { errorText } from '../../../core/base/errors'
import type { AsideKind, AsideRows, DatasetPreview } from '../../../core/quant/model/dataset-import'
import { bareExtension, SPSS_EXTENSIONS } from '../../../core/reading/model/formats'
import { quillmoor } from '../../bridge/quillmoor'

interface SurveyFile {
  /** Null while it is first read, or when it can't be. */
  preview: DatasetPreview | null
  error: string | null
  /** R is there but can't read SPSS files yet; `library` is where its packages go. */
  needsHaven: { library: string | null } | null
  isReading: boolean
}

const READ: SurveyFile = { preview: null, error: null, needsHaven: null, isReading: false }
const READING: SurveyFile = { ...READ, isReading: true }

interface SurveyReading extends SurveyFile {
  /** Rows that seem to be no answers; they stay in sight while the file is read with them. */
  asides: readonly AsideRows[]
  asAnswers: readonly AsideKind[]
  readAgain(asAnswers?: readonly AsideKind[]): void
}

/** What a survey export holds. */
export function useSurveyFile(path: string): SurveyReading {
  const [file, setFile] = useState(READING)
  const [asides, setAsides] = useState<readonly AsideRows[]>([])
  /** Every attempt reads the file anew. */
  const [attempt, setAttempt] = useState<{ asAnswers: readonly AsideKind[] }>({ asAnswers: [] })
  useEffect(() => {
    let gone = false
    const show = (found: Partial<SurveyFile>) => gone || setFile({ ...READ, ...found })
    // What the researcher said of its columns stays.
    setFile(({ preview }) => ({ ...READING, preview }))
    quillmoor.run('research', 'readDatasetFile', path, attempt.asAnswers).then(
      (preview) => {
        show({ preview })
        if (!gone) setAsides(preview.asides ?? [])
      },
      async (problem) => {
        const error = errorText(problem)
        show({ error })
        const needsHaven = await havenToInstall(path)
        if (needsHaven) show({ error, needsHaven })
      },
    )
    return () => {
      gone = true
    }
  }, [path, attempt])
  const { asAnswers } = attempt
  return {
    ...file,
    asides,
    asAnswers,
    readAgain: (now = asAnswers) => setAttempt({ asAnswers: now }),
  }
}

async function havenToInstall(path: string): Promise<SurveyFile['needsHaven']> {
  if (!SPSS_EXTENSIONS.includes(bareExtension(path))) return null
  const r = await quillmoor.run('research', 'rSetup', ['haven']).catch(() => null)
  const isMissing = r?.packages.some(({ name, version }) => name === 'haven' && !version)
  return r?.rscript && !r.problem && isMissing ? { library: r.library } : null
}
