/** What a file is that is named like a drive's copy of another. */
export type What =
  | 'copy'
  /** A copy, unless somebody here has written in it: then only they can tell. */
  | 'likely'
  /** A copy or a file of somebody's own: only they can tell. */
  | 'doubtful'
  /** Somebody's own. */
  | 'file'
  /** Too early to tell: a drive brings a copy, its file and what is said of them in any order. */
  | 'early'

/** What can be known of `plan 2.md`, which may be a drive's copy of `plan.md`. */
export interface Known {
  /** The drive had its time to bring the rest. */
  isLate: boolean
  /** `plan.md` is there, too. */
  hasOriginal: boolean
  /** It was there so long before `plan.md` that it counted as a file of its own. */
  cameFirst: boolean
  /** No person names a file so, as they may `plan 2.md`. */
  isDrivesName: boolean
  /** Somebody made it, or it was a file of its own before. */
  isOwn: boolean
  /** A teammate wrote it under this name. */
  isTeammates: boolean
  /** The two have much in common. */
  isAlike: boolean
  /** `plan.md` holds its text, or what somebody made of that. */
  isStillThere: boolean
  /** What became of its text, by what each Mac says of what it wrote. */
  became: Became
  /** It was merged into `plan.md`; Ana took that back, but Ben went on from the merge. */
  wentOn: boolean
  /** In the merge, its text was that of `plan.md`, and another that of the copy. */
  wasMergedInto: boolean
  /** It goes back to a text of `plan.md`. */
  beganThere: boolean
  /** `plan.md` once held its text here. */
  stoodThere: boolean
  /** It was written no earlier than `plan.md`. */
  isNewer: boolean
  /** It was written within an hour of a change to `plan.md`. */
  isMeanwhile: boolean
  /** `plan.md` has been here for more than an hour. */
  isKnownLong: boolean
}

export type Became =
  /** Nothing: `plan.md` holds the same. */
  | 'the same'
  /** `plan.md` came from a merge with it. */
  | 'merged'
  /** Somebody wrote `plan.md` over it. */
  | 'gone on with'
  /** `plan.md` came from another text. */
  | 'put aside'
  /** Its own past is known, but nobody has said yet where `plan.md` came from. */
  | 'unsaid'
  /** Nobody says anything of it. */
  | 'unknown'

/** The first row counts of which all is so. */
const TABLE: readonly [known: Partial<Known>, what: What][] = [
  // Ben's drive brings his copy first, and the plan in a moment. Or Ana calls her only plan "plan 2".
  [{ hasOriginal: false, isLate: true }, 'file'],
  [{ hasOriginal: false, isOwn: true }, 'file'],
  [{ hasOriginal: false }, 'early'],

  [{ isDrivesName: true, isAlike: false }, 'file'],
  // Ana's text was put beside the plan, which still holds it. Merged now, her copy would be gone when the
  // drive puts Ben's text over the plan a moment later.
  [{ isDrivesName: true, isStillThere: true, isLate: false }, 'early'],
  [{ isDrivesName: true }, 'copy'],

  // From here on it may also be a second plan, which Ana began with the first.
  [{ cameFirst: false, isOwn: true }, 'file'],
  [{ isTeammates: true }, 'file'],

  // Ana took back a merge while Ben went on from it, and the drive put aside what she had left.
  [{ became: 'merged', wentOn: true }, 'likely'],
  // Ben's Mac is about to take away what it merged. Or Ana takes that back, and only the copy is here yet.
  [{ became: 'merged', isLate: false }, 'early'],
  // Ana went back to her plan from before the merge, which was put aside. Or she keeps a duplicate of it.
  [{ became: 'merged', wasMergedInto: true }, 'doubtful'],
  [{ became: 'merged' }, 'likely'],

  // A drive makes a copy when Ben's text takes the place of Ana's.
  [{ became: 'put aside', beganThere: true }, 'likely'],
  // Cara, whose app is older, wrote a second plan.
  [{ became: 'put aside', isLate: false }, 'early'],
  [{ became: 'put aside', isAlike: true }, 'doubtful'],
  [{ became: 'put aside' }, 'file'],
  // She went on with the plan herself, and keeps a duplicate of what it was.
  [{ became: 'gone on with', cameFirst: true, isAlike: true }, 'doubtful'],
  [{ became: 'gone on with' }, 'file'],
  [{ became: 'unsaid', isLate: false }, 'early'],

  // Nobody will say more: an agent without hooks wrote one of them, or an older app. Texts and times are left.
  [{ isAlike: false }, 'file'],
  // Ana's text was put aside, and Ben's is about to take its place. Or she made a duplicate to go on with.
  [{ became: 'the same', isLate: false }, 'early'],
  [{ became: 'the same', isNewer: true }, 'file'],
  [{ stoodThere: true }, 'likely'],
  [{ isMeanwhile: true }, 'likely'],
  [{ isKnownLong: true }, 'doubtful'],
  [{ cameFirst: true }, 'doubtful'],
  // Two that were there when this Mac came are two files.
  [{}, 'file'],
]

/** How each of it is found out: most takes a while, and few rows ask for all. */
export type Lookups = { [Fact in keyof Known]: () => Known[Fact] | Promise<Known[Fact]> }

export async function copyOrFile(ask: Lookups): Promise<What> {
  const known = new Map<string, unknown>()
  const isSo = async ([fact, wanted]: [string, unknown]) => {
    if (!known.has(fact)) known.set(fact, await ask[fact as keyof Known]())
    return known.get(fact) === wanted
  }
  const fits = async (row: Partial<Known>) => {
    for (const each of Object.entries(row)) if (!(await isSo(each))) return false
    return true
  }
  for (const [row, what] of TABLE) if (await fits(row)) return what
  return 'file'
}
