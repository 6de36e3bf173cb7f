/*
 * Holds the answer to whether a new Workspace gets a first Study and what it is called, and draws
 * the fields for it. The hook keeps the state, so the form around it can read the folder preview
 * and completeness from the same object the fields change.
 */
import { useState } from 'react'
import { studySlug } from '../../../core/records/model/study-slug'
import { Checkbox, Labelled } from '../../kit/fields'

interface FirstStudy {
  wanted: boolean
  name: string
  /** The name its folder gets; null for none. */
  folder: string | null
  /** What is asked for, as typed. */
  asked: string | null
  /**
   * True without a Study, or when the name yields a folder name.
   */
  complete: boolean
  change(to: { wanted?: boolean; name?: string }): void
}

/** Most begin with a Study; a Workspace can do without. */
export function useFirstStudy(): FirstStudy {
  const [{ wanted, name }, set] = useState({ wanted: true, name: 'First study' })
  // Both an unticked box and a name that gives an empty slug end as null.
  const folder = (wanted && studySlug(name)) || null
  return {
    wanted,
    name,
    folder,
    asked: wanted ? name : null,
    complete: !wanted || folder !== null,
    // Lays the change over the present values, so { wanted: false } keeps the name, and ticking
    // the box again brings it back.
    change: (to) => set({ wanted, name, ...to }),
  }
}

/**
 * Unticking removes the name field, but the typed name lives on in the hook.
 */
export const FirstStudyFields = ({ study }: { study: FirstStudy }) => (
  <div className="qm-first-study">
    <Checkbox
      checked={study.wanted}
      onChange={(event) => study.change({ wanted: event.target.checked })}
    >
      Create a first study
    </Checkbox>
    {study.wanted && (
      <Labelled label="Study name">
        <input
          className="qm-field"
          value={study.name}
          onChange={(event) => study.change({ name: event.target.value })}
        />
      </Labelled>
    )}
  </div>
)
