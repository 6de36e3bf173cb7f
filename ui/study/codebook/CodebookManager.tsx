/*
 * Shows the Codebook page: shared codes, general tags, the codes of Studies and the reserved
 * codes. It loads the codebook and the Studies together, and `target` decides which Studies
 * appear. One `open` state covers the whole page, so a new-code form and an action on a row
 * replace each other. Changes to codes run through `change`, which waits for the command, ends the
 * form and reloads; general tags have a shorter path that only waits and reloads.
 */
import type { ReactNode } from 'react'
import { plural } from '../../../core/base/text'
import type { Codebook } from '../../../core/records/model/codebook-records'
import { CODEBOOK_FILE, STUDY_CODEBOOK } from '../../../core/records/model/paths'
import { type CountedCode, type Study, studyRef } from '../../../core/records/model/records'
import { type Quillmoor, quillmoor } from '../../bridge/quillmoor'
import { ActionBar } from '../../kit/ActionBar'
import { Button } from '../../kit/Button'
import { Empty, ErrorPanel } from '../../kit/states'
import { useWorkspaceData } from '../../kit/use-workspace-data'
import { ViewPage, ViewSection } from '../../kit/ViewPage'
import type { ViewProps } from '../../kit/view'
import { CodebookRow } from './CodebookRow'
import { CodeForm, codeInput } from './CodeForm'
import { CodeTree, type OpenRowAction, usesOfNotes } from './CodeTree'
import { GeneralTags } from './GeneralTags'
import { useOpenForm } from './use-open-form'
import { useStrandedForms } from './use-stranded-forms'

/** Whose codes a section shows: a Study's reference, or null for the shared ones. */
type Owner = string | null

/**
 * The two shapes are told apart by which key is present, not by its value, since a `newIn` of null
 * is valid and means the shared codes.
 */
type Open = OpenRowAction | { newIn: Owner }

/**
 * Both the key in `formsOf` and the id of the `CodeForm` come from here, so they stay equal. For
 * the shared codes it is `new code in codebook`.
 */
const newCodeId = (owner: Owner): string => `new code in ${owner ?? 'codebook'}`

const readAll = async (quillmoor: Quillmoor) => {
  // If either command fails, the whole load fails and the page has no partial data to show.
  const [codebook, studies] = await Promise.all([
    quillmoor.run('research', 'readCodebook'),
    quillmoor.run('research', 'listStudies'),
  ])
  // Archived Studies drop out here, so their codes are neither shown nor counted, and no new code
  // can be put into them.
  return { codebook, studies: studies.filter(({ archived }) => !archived) }
}

/**
 * A target may be a Study's id or its path. `codebook` stands for all Studies; a target that
 * matches nothing gives none, which leaves the shared codes.
 */
function shownStudies(studies: readonly Study[], target: string) {
  const study = studies.find(({ id, path }) => target === id || target === path)
  return { study, shown: study ? [study] : target === 'codebook' ? studies : [] }
}

/**
 * A Study without an extension in the codebook has no codes of its own, which is an empty list and
 * not an error.
 */
const ownCodes = ({ extensions }: Codebook, { path }: Study): readonly CountedCode[] =>
  extensions.find(({ study }) => study.path === path)?.codes ?? []

/** New codes first, then those there are. */
function formsOf(
  { codebook, studies }: Awaited<ReturnType<typeof readAll>>,
  target: string,
): Map<string, Open> {
  // Maps each form's id to the state that opens it, limited to what this target shows. With one
  // Study shown there are two new-code forms, shared and the Study's, followed by an edit form for
  // each code.
  const { shown } = shownStudies(studies, target)
  const owners = [null, ...shown.map(studyRef)]
  const codes = [...codebook.global, ...shown.flatMap((study) => ownCodes(codebook, study))]
  return new Map<string, Open>([
    ...owners.map((owner) => [newCodeId(owner), { newIn: owner }] as const),
    ...codes.map(({ id }) => [id, { id, action: 'edit' }] as const),
  ])
}

/** The codes of the Workspace or, for a Study, those that it can use. */
export function CodebookManager(props: ViewProps) {
  const { target, visible, onError } = props
  const { data, error, reload } = useWorkspaceData(readAll, [], { visible })
  const [open, setOpen, endForm] = useOpenForm(data && formsOf(data, target))
  useStrandedForms(data?.codebook)
  // The early returns come after all the hooks, because React needs the same hooks in the same
  // order on each render.
  if (error)
    return (
      <ViewPage visible={visible}>
        <ErrorPanel title="Can't show the Codebook" message={error} />
      </ViewPage>
    )
  if (!data) return <ViewPage visible={visible} />

  const { codebook, studies } = data
  const { study, shown } = shownStudies(studies, target)
  const codesOf = (study: Study) => ownCodes(codebook, study)
  // Decides which file the action bar points to: the Study's own codebook once it has codes,
  // otherwise the shared one.
  const own = study && codesOf(study).length > 0
  // With 12 shared codes and two Studies of 3 and 5, the title counts 20. Reserved codes are not
  // included.
  const count = [codebook.global, ...shown.map(codesOf)].reduce(
    (sum, { length }) => sum + length,
    0,
  )
  // The order matters: if the command fails, the `await` throws, so the form isn't ended, nothing
  // is reloaded and the caller gets the error.
  const change = async (work: Promise<unknown>) => {
    await work
    endForm(open)
    await reload()
  }
  // Three cases: undefined when no new-code form is open, null for a shared code, a reference for
  // a Study's. Undefined equals no owner, so no section then shows the form.
  const newIn = open && 'newIn' in open ? open.newIn : undefined
  // Shared codes merge only into shared ones, while a Study's may go into its own or a shared one.
  // On saving, `study` falls back to the owner only if it is undefined, so null, the choice of
  // Shared, is kept.
  const section = (
    owner: Owner,
    codes: readonly CountedCode[],
    parents: readonly CountedCode[],
  ) => (
    <>
      {newIn === owner && (
        <CodeForm
          id={newCodeId(owner)}
          title="New code"
          confirm="Create"
          saved={{ study: owner }}
          parents={parents}
          studies={studies}
          onSave={({ name = '', study = owner, ...draft }) =>
            change(quillmoor.run('research', 'createCode', { ...codeInput(draft), name, study }))
          }
          onClose={() => setOpen(null)}
        />
      )}
      <CodeTree
        codes={codes}
        parents={parents}
        targets={owner === null ? codebook.global : [...codes, ...codebook.global]}
        open={open && 'id' in open ? open : null}
        onOpen={setOpen}
        onChange={change}
      />
    </>
  )

  return (
    <ViewPage
      visible={visible}
      bar={
        <ActionBar file={own ? `${study.path}/${STUDY_CODEBOOK}` : CODEBOOK_FILE} {...props}>
          <Button
            kind="primary"
            small
            icon="plus"
            onClick={() => setOpen({ newIn: study ? studyRef(study) : null })}
          >
            New code
          </Button>
        </ActionBar>
      }
      caption={study ? `${study.name} · Codebook` : 'Codebook'}
      title={plural(count, 'code')}
      facts="Notes refer to codes by a stable ID, so renaming never breaks them."
    >
      <CodeSection label="Shared codes" about="Used across every Study and method.">
        {codebook.global.length === 0 && newIn !== null && (
          <Empty title="No codes yet">
            <p>
              Create codes with New code, or let the agent suggest a codebook: Skills, in the left
              bar, has both codebook skills under Notes.
            </p>
          </Empty>
        )}
        {section(null, codebook.global, codebook.global)}
      </CodeSection>
      <GeneralTags
        dimensions={codebook.dimensions}
        onRun={async (work) => {
          // These changes don't touch `open`, which belongs to the forms for codes.
          await work
          await reload()
        }}
        onError={onError}
      />
      {shown.map((each) => {
        // A Study without codes gets no section, except while a new code is being written for it;
        // the form would otherwise have no place to appear.
        const codes = codesOf(each)
        const ref = studyRef(each)
        if (codes.length === 0 && newIn !== ref) return null
        return (
          <CodeSection
            key={each.path}
            label={`${each.name} codes`}
            about="Only this Study uses these; they extend the shared codes."
          >
            {section(ref, codes, [...codebook.global, ...codes])}
          </CodeSection>
        )
      })}
      <ReservedCodes codebook={codebook} />
    </ViewPage>
  )
}

const CodeSection = ({
  label,
  about,
  children,
}: {
  label: string
  about: string
  children: ReactNode
}) => (
  <ViewSection label={label}>
    <p className="qm-quiet-text">{about}</p>
    <div>{children}</div>
  </ViewSection>
)

/**
 * These rows get a plain label where others have buttons, so nothing here can be edited, merged or
 * deleted.
 */
const ReservedCodes = ({ codebook }: { codebook: Codebook }) => (
  <CodeSection
    label="Reserved task codes"
    about="Built in for usability metrics: tag a task's start, end and outcome, and time on task follows."
  >
    {codebook.reserved.map((code) => (
      <CodebookRow
        key={code.id}
        code={code}
        look="code"
        text={code.definition}
        uses={usesOfNotes}
        actions={<span>Built in</span>}
      />
    ))}
  </CodeSection>
)
