/*
 * Turns a GitQuestion into words and takes the answer. The demands are grouped by kind, and a yes
 * sends the question's id over the bridge; closing in another way sends nothing. Whether all
 * demands concern recordings decides the title, the explanation and both button labels, and also
 * the sentence that whyGitWaits gives to the bar above the view.
 */
import type { GitDemand, GitQuestion } from '../../../core/sharing/model/git-question'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { Dialog, DialogButtons } from '../../kit/Dialog'
import { ErrorLine } from '../../kit/fields'
import { useSubmit } from '../../kit/use-submit'
import './git-question.css'

/**
 * The order of these keys is the order of the groups in the dialog, which walks them with
 * Object.keys. As a Record over the kinds, it doesn't compile until a new kind has its heading.
 */
const KINDS: Record<GitDemand['kind'], string> = {
  program: 'Would run on this Mac',
  connection: 'Would change where git connects to, or how',
  recordings: 'Would get the recordings',
}

/** When it would run, for what people meet most. */
const WHEN: [setting: RegExp, when: string][] = [
  [/hooks$/, 'With commits, pulls and the like'],
  [/core\.fsmonitor$/, 'Whenever the app looks for changes'],
  [/core\.sshcommand$|pack$/, 'To reach the repository’s host'],
  [/credential\./, 'To sign in to the host'],
  [/filter\./, 'For files that come or go'],
  [/merge\./, 'When your changes and your team’s are joined'],
]

/**
 * The first pattern that fits wins, and the setting's own name stays visible in brackets:
 * `filter.lfs.process` becomes "For files that come or go (filter.lfs.process)". A name that fits
 * none is shown bare.
 */
const nameOf = (name: string): string => {
  const when = WHEN.find(([setting]) => setting.test(name))?.[1]
  return when ? `${when} (${name})` : name
}

/**
 * One demand of another kind is enough for the stronger wording. An empty list counts as
 * recordings only, because `every` is true when there is nothing to test.
 */
const isOnlyRecordings = ({ demands }: GitQuestion): boolean =>
  demands.every(({ kind }) => kind === 'recordings')

/** Why git waits, in one sentence. */
export const whyGitWaits = (question: GitQuestion): string =>
  isOnlyRecordings(question)
    ? 'Sync waits: this folder has recordings sent to another host than everything else.'
    : 'Git is off here: files that came with this folder would have it run programs on this Mac.'

/** Lists what a repository's own files would have git do, and takes the researcher's yes. */
export function GitQuestionDialog({
  question,
  onClose,
}: {
  question: GitQuestion
  onClose(): void
}) {
  // The dialog closes after the bridge has taken the yes. If that call fails, onClose is skipped,
  // so the question stays open.
  const { busy, error, submit } = useSubmit(async () => {
    await quillmoor.git.allow(question.id)
    onClose()
  })
  const only = isOnlyRecordings(question)
  return (
    <Dialog
      label={only ? 'Send recordings there?' : 'May git do this on your Mac?'}
      wide
      onClose={onClose}
    >
      <p>
        {only
          ? 'A setting that came with the repository names another host for recordings. Say yes only if your team keeps them there.'
          : 'Git does what a repository’s own files say. Say yes only if you put these there yourself, or know who did and why. Otherwise leave git off: your research opens and works without it, only Sync is missing.'}
      </p>
      <dl className="qm-git-question">
        {(Object.keys(KINDS) as GitDemand['kind'][]).map((kind) => {
          // A kind without demands draws no heading. The comparison below yields false, which
          // React leaves out, where a bare length of 0 would be printed.
          const demands = question.demands.filter((demand) => demand.kind === kind)
          return (
            demands.length > 0 && (
              <div key={kind}>
                <dt>{KINDS[kind]}</dt>
                {demands.map(({ name, value }) => (
                  <dd key={`${name}\0${value}`} className="qm-selectable">
                    {nameOf(name)}
                    <code>{value}</code>
                  </dd>
                ))}
              </div>
            )
          )
        })}
      </dl>
      <p className="qm-quiet-text">
        You are asked again when this list changes.
        {!only && ' Terminals that are open now stay without git: open a new one after a yes.'}
      </p>
      <DialogButtons>
        <ErrorLine>{error}</ErrorLine>
        <Button data-autofocus onClick={onClose}>
          {only ? 'Not now' : 'Leave git off'}
        </Button>
        <Button kind="primary" disabled={busy} onClick={() => submit()}>
          {only ? 'Send them there' : 'Let git do this'}
        </Button>
      </DialogButtons>
    </Dialog>
  )
}
