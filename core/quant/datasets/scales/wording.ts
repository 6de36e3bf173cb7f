/**
 * The answer scales that survey platforms offer ready-made, in the words of each language.
 * Points stand from low to high; `a|b` are two ways to write one point, and one in round brackets
 * is the middle, which some scales leave out.
 */
export interface Wording {
  /** Scales with two opposite ends. */
  twoSided: readonly {
    /** `low/high` */
    ends: string
    /** From the end to the middle, `~` being the word for it. */
    steps: readonly string[]
    /** `-` and `+` are the words for the ends. */
    middle: string
  }[]
  /** `~` is any word, the same at each point, or none. */
  oneSided: readonly string[]
  /** Whole scales. */
  fixed: readonly string[]
  /** The same, for answers of which some lie between: yes, no and maybe alone are no scale. */
  leaning?: readonly string[]
}
