import { useEffect, useState } from 'react'
import { errorText } from '../../../core/base/errors'
import type { DatasetPreview } from '../../../core/quant/model/dataset-import'
import { bareExtension, SPSS_EXTENSIONS } from '../../../core/reading/model/formats'
import { quillmoor } from '../../bridge/quillmoor'

interface SurveyFile {
  /** Null while it is being read, or when it can't be. */
  preview: DatasetPreview | null
  error: string | null
  /** R is there but can't read SPSS files yet; `library` is where its packages go. */
  needsHaven: { library: string | null } | null
}

const READING: SurveyFile = { preview: null, error: null, needsHaven: null }

/** What a survey export holds. */
export function useSurveyFile(path: string): SurveyFile & { readAgain(): void } {
  const [file, setFile] = useState(READING)
  const [attempt, setAttempt] = useState(0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: every attempt reads the file anew
  useEffect(() => {
    let gone = false
    const show = (found: Partial<SurveyFile>) => gone || setFile({ ...READING, ...found })
    show({})
    quillmoor.run('research', 'readDatasetFile', path).then(
      (preview) => show({ preview }),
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
  return { ...file, readAgain: () => setAttempt((last) => last + 1) }
}

async function havenToInstall(path: string): Promise<SurveyFile['needsHaven']> {
  if (!SPSS_EXTENSIONS.includes(bareExtension(path))) return null
  const r = await quillmoor.run('research', 'rSetup', ['haven']).catch(() => null)
  const isMissing = r?.packages.some(({ name, version }) => name === 'haven' && !version)
  return r?.rscript && !r.problem && isMissing ? { library: r.library } : null
}
