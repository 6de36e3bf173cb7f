/*
 * Renders the clashes of one file as choices and names the file and the sides around them. It
 * holds no picks itself: each choice is read from `picks` by file and clash and written back
 * there, so the caller can tell from the same object when all is decided. Keeping both or
 * combining is offered for prose only.
 */
import type { ReactNode } from 'react'
import { basename } from '../../../core/base/text'
import type { MergeConflict, Written } from '../../../core/kernel/model/team'
import { ClashSides } from '../../kit/ClashSides'
import { Radio } from '../../kit/fields'
import { ago } from '../../shell/presence/presence'
import type { Choice, ClashPicks } from './clash-picks'
import './conflicts.css'

/**
 * The radios of one clash need a common name to form a group, and different clashes need different
 * ones. The NUL can't occur in a path, so `a` with key `bc` and `ab` with key `c` don't run
 * together.
 */
const nameOf = (file: string, { key }: MergeConflict) => `${file}\0${key}`

/** Where two versions of a file changed the same thing, side by side. */
export const ClashList = ({
  file,
  clashes,
  picks,
  labels,
}: {
  /**
   * Also the first half of the key under which picks are stored, so it has to be the same string
   * that the caller uses when it merges them.
   */
  file: string
  clashes: readonly MergeConflict[]
  picks: ClashPicks
  labels: { ours: ReactNode; theirs: ReactNode }
}) =>
  clashes.map((clash) => {
    const { choice, text } = picks.of(file, clash)
    const radio = (to: Choice) => ({
      name: nameOf(file, clash),
      checked: choice === to,
      // Passes the choice without the text, as the text area passes the text without the choice.
      onChange: () => picks.change(file, clash, { choice: to }),
    })
    return (
      <ClashSides
        key={clash.key}
        label={clash.label}
        name={nameOf(file, clash)}
        sides={clash}
        prose={clash.prose}
        labels={labels}
        pick={choice}
        onPick={(side) => picks.change(file, clash, { choice: side })}
      >
        {clash.prose && (
          <p className="qm-clash-more">
            <Radio {...radio('both')}>Keep both</Radio>
            <Radio {...radio('combine')}>Combine them…</Radio>
          </p>
        )}
        {choice === 'combine' && (
          <textarea
            className="qm-field qm-mono"
            aria-label="Combined text"
            rows={Math.min(10, text.split('\n').length + 1)}
            value={text}
            onChange={(event) => picks.change(file, clash, { text: event.target.value })}
          />
        )}
      </ClashSides>
    )
  })

/** What a choice keeps, and who wrote that when. */
export const SideLabel = ({
  text,
  written,
  isNewer = false,
}: {
  text: string
  /**
   * When undefined, just the text shows: neither author nor age, and no “newer” even if `isNewer`
   * is set.
   */
  written: Written | undefined
  isNewer?: boolean
}) => (
  <span>
    {text}{' '}
    {written && (
      <span className="qm-quiet-text">
        {[written.by, ago(written.at, Date.now()), isNewer && 'newer'].filter(Boolean).join(' · ')}
      </span>
    )}
  </span>
)

/** A record by what it is called, another file by its name. */
export const clashTitle = (path: string, name?: string): string => name ?? basename(path)

/** With where it lies. */
export const FileHead = ({ path, name }: { path: string; name?: string | undefined }) => (
  <h3 className="qm-clash-file">
    <strong>{clashTitle(path, name)}</strong>
    <span className="qm-mono qm-quiet-text">
      {name === undefined ? path.slice(0, Math.max(0, path.lastIndexOf('/'))) : path}
    </span>
  </h3>
)
