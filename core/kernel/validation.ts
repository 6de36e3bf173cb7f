/*
 * Turns the given paths into one sorted list of files and gathers what is wrong with each. Places
 * that can't be read as ordinary files get their issue without being opened; the others are read
 * and handed to the matching validators or, without any, to a bare syntax check. All checks of a
 * file share one `FileCheck`, which pushes into that file's own array and parses its YAML at most
 * once. A refused permission becomes an issue, while any other exception ends the whole
 * validation.
 */
import { messageOf } from '../base/errors'
import { comparePlain } from '../base/text'
import { readYamlWithLines } from '../base/yaml'
import { seenInside } from './inside'
import type { Issue, ParsedYaml, ValidationResult } from './model/issues'
import type { FileCheck, IssuePlace, Validator } from './model/module'
import type { ReadOnlyWorkspace } from './model/workspace'
import { oddIssues, oddUnder } from './validate-links'
import { isInside, placeOf } from './workspace-path'

type Syntax = 'yaml' | 'json' | null

/** What macOS puts beside a file on a stick has the file's ending, and none of its text. */
const BESIDE = /(?:^|\/)\._[^/]*$/

/**
 * The file beside comes first: `a/._x.yaml` gives null in spite of its ending. Case doesn't
 * matter, so `X.YML` is YAML.
 */
const syntaxOf = (path: string): Syntax =>
  BESIDE.test(path) ? null : /\.ya?ml$/i.test(path) ? 'yaml' : /\.json$/i.test(path) ? 'json' : null

export interface Checks extends Pick<FileCheck, 'whole'> {
  validators: readonly Validator[]
}

/** Checks the files at or under the given paths; an empty path is the whole Workspace. */
export async function validate(
  workspace: ReadOnlyWorkspace,
  { validators, whole }: Checks,
  paths: readonly string[] = [''],
): Promise<ValidationResult> {
  // One path that fails here fails the whole call, before any text is checked.
  const gathered = await Promise.all(paths.map((path) => filesUnder(workspace, path)))
  const odd = new Map(
    (await Promise.all(paths.map((path) => oddUnder(workspace.root, path)))).flat(),
  )
  // Given paths may overlap: `a` and `a/x.yaml` both bring the latter, and the set keeps one.
  const files = [...new Set([...gathered.flat(), ...odd.keys()])].sort(comparePlain)
  const checked: string[] = []
  const issues: Issue[] = []
  for (const path of files) {
    const matching = validators.filter((validator) => validator.matches(path))
    const syntax = syntaxOf(path)
    // A validator may want a file whose ending tells no syntax, so either is enough.
    const isLookedFor = matching.length > 0 || syntax !== null
    const problem = odd.get(path)
    if (problem) issues.push(...oddIssues(path, problem, isLookedFor))
    // An odd file that is looked for counts as checked, though its text isn't read.
    if (isLookedFor) checked.push(path)
    // Has to come before the read: a link to an endless device would keep it from finishing.
    if (problem || !isLookedFor) continue
    // One array for each file: what was found before a read failed is kept, and ordering stays
    // within the file.
    const found: Issue[] = []
    try {
      const text = await workspace.readFile(path)
      const file = fileCheck({ ws: workspace, whole, path, text }, found)
      for (const validator of matching) await validator.check(file)
      // Where a validator matches, broken YAML is told only if that validator calls `file.yaml()`.
      if (matching.length === 0) checkSyntax(file, syntax)
    } catch (problem) {
      // One file without permission mustn't hide what is wrong with all others.
      found.push(unreadableIssue(workspace, path, problem))
    }
    issues.push(...inOrder(found))
  }
  return { checked, issues }
}

/** Fails with a problem that isn't the system's refusal to read a file. */
function unreadableIssue({ root }: ReadOnlyWorkspace, path: string, problem: unknown): Issue {
  // `Object` allows for a thrown null or string, which then has no code and is thrown on.
  const { code, path: refused } = Object(problem) as NodeJS.ErrnoException
  if (code !== 'EACCES' && code !== 'EPERM') throw problem
  // A validator may itself read other files. If `a.yaml` is being checked and `b.yaml` is refused,
  // the issue stays with `a.yaml` and names `b.yaml`. A path outside the Workspace isn't named.
  const other = refused && isInside(root, refused) ? placeOf(root, refused).path : path
  return {
    path,
    severity: 'error',
    message:
      other === path
        ? "You have no permission to read this file, so it isn't checked."
        : `You have no permission to read ${other}, so this file isn't checked to its end.`,
    fix: 'Give yourself permission to read it, then check again.',
  }
}

async function filesUnder(workspace: ReadOnlyWorkspace, folder: string): Promise<string[]> {
  const { path } = placeOf(workspace.root, folder)
  const entries = await workspace.list(path)
  // An empty list may stand for an empty folder, a missing one or a single file, so only then is
  // it worth asking which.
  if (entries.length === 0 && path && (await isFile(workspace, path))) return [path]
  const files: string[] = []
  for (const entry of entries) {
    if (entry.kind === 'file') files.push(entry.path)
    else files.push(...(await filesUnder(workspace, entry.path)))
  }
  return files
}

/**
 * A failed look counts as no file; `oddUnder` tells of links that lead out.
 */
const isFile = ({ root }: ReadOnlyWorkspace, path: string): Promise<boolean> =>
  seenInside(root, path).then(
    ({ found }) => found?.isFile() === true,
    () => false,
  )

function checkSyntax(file: FileCheck, syntax: Syntax): void {
  // The result isn't needed: parsing reports the problems by itself.
  if (syntax === 'yaml') file.yaml()
  if (syntax !== 'json') return
  try {
    JSON.parse(file.text)
  } catch (problem) {
    // Without a line, this goes before issues that have one.
    file.error(`Invalid JSON: ${messageOf(problem)}`, { fix: 'Fix the syntax so the file parses.' })
  }
}

function fileCheck(
  given: Pick<FileCheck, 'ws' | 'whole' | 'path' | 'text'>,
  issues: Issue[],
): FileCheck {
  const { path, text } = given
  // A missing line or fix leaves no key behind, so issues compare equal to ones written without
  // it.
  const report =
    (severity: Issue['severity']) =>
    (message: string, { line, fix }: IssuePlace = {}) =>
      void issues.push({
        path,
        severity,
        message,
        ...(line ? { line } : {}),
        ...(fix ? { fix } : {}),
      })
  // Undefined is not parsed yet, null is parsed and broken. With one value for both, a broken file
  // would be parsed and reported at each call.
  let parsed: ParsedYaml | null | undefined
  return {
    ...given,
    error: report('error'),
    warning: report('warning'),
    yaml() {
      if (parsed === undefined) parsed = parseReporting(text, report('error'))
      return parsed
    },
  }
}

function parseReporting(text: string, error: FileCheck['error']): ParsedYaml | null {
  const { value, problems, lineOf } = readYamlWithLines(text)
  for (const { message, line } of problems) {
    error(`Invalid YAML: ${message}`, {
      line,
      fix: 'Fix the YAML syntax (indentation, quotes, colons) so the file parses.',
    })
  }
  // A single problem withholds the value, so validators don't work on half-read data.
  return problems.length > 0 ? null : { value, lineOf }
}

/** One file's issues by line, each said once. */
function inOrder(issues: Issue[]): Issue[] {
  const seen = new Set<string>()
  return issues
    .filter(({ line, message }) => {
      // Severity and fix aren't part of the key. Of a warning and an error with the same words on
      // the same line, the first one stays.
      const key = `${line ?? 0} ${message}`
      // `add` returns the set, which is truthy, so the first of its kind passes.
      return !seen.has(key) && seen.add(key)
    })
    .sort((a, b) => (a.line ?? 0) - (b.line ?? 0))
}
