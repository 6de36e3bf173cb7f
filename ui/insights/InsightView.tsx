/*
 * Loads one Insight and draws its page: status and impact, statement, evidence strength, and the
 * cited items. Changes run through one chain per page, and after each that succeeds the Insight is
 * read again, so the page shows what was stored rather than a guess. Changes to status, impact,
 * tags and evidence are built from a fresh read inside the chain, while edited texts come with the
 * baseline of their draft. Merging and deleting take the same path.
 */
import { useMemo, useState } from 'react'
import { createChain } from '../../core/base/chain'
import { type EvidenceRef, transcriptNoteRef } from '../../core/kernel/model/evidence'
import { IMPACT_LABELS, type Impact } from '../../core/records/model/insight-impact'
import type { InsightDetail, InsightInput } from '../../core/records/model/insight-records'
import { STATUS_LABELS, STATUSES, type Status } from '../../core/records/model/insight-status'
import { type Quillmoor, quillmoor } from '../bridge/quillmoor'
import { ActionBar } from '../kit/ActionBar'
import { DeleteButton } from '../kit/DeleteButton'
import { useGone } from '../kit/draft/use-gone'
import { Select } from '../kit/fields'
import { LoadedPage } from '../kit/LoadedPage'
import { succeeds } from '../kit/succeeds'
import { useTabTitle } from '../kit/use-tab-title'
import { useWorkspaceData } from '../kit/use-workspace-data'
import { ViewPage, ViewSection } from '../kit/ViewPage'
import type { ViewProps } from '../kit/view'
import { WithDays } from '../kit/WithDays'
import { EvidenceChip } from '../research/kit/EvidenceChip'
import { keyOf, useCited } from '../research/kit/use-evidence'
import { withTag } from '../research/notes/tags'
import { CitedItem } from './CitedItem'
import './insight.css'
import { InsightStatement } from './InsightStatement'
import { MergeMenu } from './MergeMenu'
import { Strength } from './Strength'

/** What the company knows, how sure it is, and what that rests on. */
export function InsightView(props: ViewProps) {
  const { target, visible } = props
  // The flag comes along with a wrapped read and tells the page below that the Insight no longer
  // exists, while its last data may still be on screen.
  const [isGone, read] = useGone((quillmoor: Quillmoor) =>
    quillmoor.run('research', 'readInsight', target),
  )
  // Whoever deletes it here sees that it is gone, not the page as it was.
  const [deletions, setDeletions] = useState(0)
  // The count is a dependency only to start a new load: each deletion here raises it, though the
  // target stays the same.
  const { data, error, reload } = useWorkspaceData(read, [target, deletions], { visible })
  return (
    <LoadedPage data={data} error={error} title="Can't show this Insight" visible={visible}>
      {(data, visible) => (
        <InsightPage
          {...props}
          visible={visible}
          insight={data}
          isGone={isGone}
          onDeleted={() => setDeletions(deletions + 1)}
          reload={reload}
        />
      )}
    </LoadedPage>
  )
}

interface InsightPageProps extends ViewProps {
  insight: InsightDetail
  isGone: boolean
  onDeleted(): void
  reload(): Promise<void>
}

function InsightPage({ insight, isGone, onDeleted, reload, ...props }: InsightPageProps) {
  const { visible, onRetarget, onOpenView, onError } = props
  const { id, file, statement, narrative, status, impact, links, provenance, problems } = insight
  // Gives the tab the statement as its title, under the id that was read.
  useTabTitle({ target: id, onRetarget }, statement)

  // Each change is built from the Insight as the one before it left it.
  const [changes] = useState(createChain)
  // Gives true only if the work succeeded, and then not before the page has been read again. A
  // failure goes to onError and skips that read; the statement's editor relies on the false to
  // stay open.
  const run = async (work: () => Promise<unknown>): Promise<boolean> => {
    const changed = await succeeds(changes.run(work), onError)
    if (changed) await reload()
    return changed
  }
  // For the texts: from is what the draft was based on, so no fresh read is made as in change
  // below.
  const update = (changes: InsightInput, from: InsightInput) =>
    run(() => quillmoor.run('research', 'updateInsight', id, changes, from))
  // The read is part of the chained work, so two quick clicks add up. From no tags, the first
  // stores [a]; the second reads [a] and stores [a, b]. Built from the rendered tags, the second
  // would store only [b].
  const change = (patch: (now: InsightDetail) => InsightInput) =>
    run(async () => {
      const now = await quillmoor.run('research', 'readInsight', id)
      const { tags, evidence } = now
      // The baseline is the tags and evidence just read, whichever field the patch changes.
      await quillmoor.run('research', 'updateInsight', id, patch(now), { tags, evidence })
    })
  // Starts a new Insight from the draft's texts with the tags and impact of this page, then points
  // the tab at it. There is nothing to read again here, so it goes past run.
  const keepAsNew = (texts: Pick<InsightInput, 'statement' | 'narrative'>) =>
    succeeds(
      quillmoor
        .run('research', 'createInsight', { tags: insight.tags, impact, ...texts })
        .then((made) => onRetarget(made.id, made.statement)),
      onError,
    )

  // Every linked item, plus the evidence of a linked Finding, so that the chips at both levels can
  // be resolved together. A link without a finding adds only its own ref.
  const cited = useMemo(
    () =>
      links.flatMap(({ ref, finding }) => [
        ref,
        ...(finding?.evidence.map(({ ref }) => ref) ?? []),
      ]),
    [links],
  )
  // The narrative is passed too, as it can cite notes of its own. The memo keeps the same array
  // until the text changes; a literal would be a new one on each render.
  const resolutions = useCited(
    cited,
    useMemo(() => [narrative], [narrative]),
  )
  // Looks its resolution up by the same key that it uses for React. One not resolved yet is passed
  // as undefined.
  const chip = (ref: EvidenceRef, size: 'sm' | 'md' = 'sm') => (
    <EvidenceChip
      key={keyOf(ref)}
      size={size}
      reference={ref}
      resolved={resolutions.get(keyOf(ref))}
      onOpenView={onOpenView}
    />
  )

  return (
    <ViewPage
      visible={visible}
      className="qm-insight"
      bar={
        <ActionBar file={file} {...props}>
          <Select
            aria-label="Status"
            value={status}
            onChange={({ target }) => {
              const status = target.value as Status
              return change(() => ({ status }))
            }}
          >
            {STATUSES.map((status) => (
              <option key={status} value={status}>
                {STATUS_LABELS[status]}
              </option>
            ))}
          </Select>
          <Select
            aria-label="Impact"
            value={impact ?? ''}
            onChange={({ target }) => {
              // A select gives strings: the empty one is "Not set" and is stored as null, any
              // other is turned into a number.
              const impact = target.value ? (Number(target.value) as Impact) : null
              return change(() => ({ impact }))
            }}
          >
            <option value="">Not set</option>
            {Object.entries(IMPACT_LABELS).map(([value, label]) => (
              <option key={value} value={value}>{`${value} · ${label}`}</option>
            ))}
          </Select>
          <MergeMenu
            insight={id}
            onMerge={(merged) => run(() => quillmoor.run('research', 'mergeInsights', id, merged))}
          />
          <DeleteButton
            label="Delete…"
            confirm="Delete insight"
            onDelete={() =>
              run(() => quillmoor.run('research', 'deleteInsight', id).then(onDeleted))
            }
          />
        </ActionBar>
      }
      caption={<WithDays>{['Insight', ...originOf(provenance)].join(' · ')}</WithDays>}
    >
      <InsightStatement
        insight={insight}
        chip={(note) =>
          chip(insight.evidence.find((ref) => ref.id === note) ?? transcriptNoteRef(note))
        }
        isGone={isGone}
        onSave={update}
        onKeepAsNew={keepAsNew}
        onClosed={reload}
        onToggleTag={(tag) => change((now) => ({ tags: withTag(now.tags, tag, now.dimensions) }))}
      />
      <Strength strength={insight.strength} />
      {problems.length > 0 && <p className="qm-insight-problems">{problems.join(' ')}</p>}
      <ViewSection label="Evidence">
        {links.length === 0 && (
          <p className="qm-quiet-text">
            Nothing cited yet. Use “Add to insight…” on a Study Finding to link it here.
          </p>
        )}
        {links.map((link) => (
          <CitedItem
            key={keyOf(link.ref)}
            link={link}
            chip={chip}
            onOpenView={onOpenView}
            onUnlink={() =>
              change((now) => ({
                evidence: now.evidence.filter(
                  ({ type, id }) => type !== link.ref.type || id !== link.ref.id,
                ),
              }))
            }
          />
        ))}
      </ViewSection>
    </ViewPage>
  )
}

/**
 * The parts that follow "Insight" in the caption. Null parts are dropped, so an agent's draft
 * without a skill reads "Drafted by the agent" and then the day it was created.
 */
const originOf = ({ source, skill, author, created }: InsightDetail['provenance']): string[] =>
  [
    ...(source === 'agent'
      ? ['Drafted by the agent', skill]
      : [author ? `By ${author}` : 'Written by hand']),
    created,
  ].filter((part) => part !== null)
