/*
 * Draws a label and a row of chips, with the look of each chip left to the caller. An empty list
 * gives `false`, which React draws as nothing, so no label stands alone.
 */
import type { ReactNode } from 'react'
import type { EvidenceRef } from '../../../core/kernel/model/evidence'
import './cited-row.css'
import { keyOf } from './use-evidence'

/** Cited evidence of one kind; nothing when there is none. */
export const CitedRow = ({
  label,
  evidence,
  chip,
  apart = false,
}: {
  label: string
  /**
   * The same reference shouldn't be in it twice, since `keyOf` supplies the React keys.
   */
  evidence: readonly { ref: EvidenceRef }[]
  chip(ref: EvidenceRef): ReactNode
  /** It supports without being counted. */
  apart?: boolean
}) =>
  evidence.length > 0 && (
    <div
      className={apart ? 'qm-cited-row qm-cited-apart' : 'qm-cited-row'}
      title={apart ? 'Supporting evidence that never adds to the session count' : undefined}
    >
      <span className="qm-quiet-text">{label}</span>
      <div>
        {evidence.map(({ ref }) => (
          <span key={keyOf(ref)}>{chip(ref)}</span>
        ))}
      </div>
    </div>
  )
