import { constants } from 'node:fs'
import { access, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { messageOf } from '../base/errors'
import { comparePlain } from '../base/text'
import { readYamlWithLines } from '../base/yaml'
import { quickEntries, quickStat } from '../system/quick-stat'
import { hasEnd } from '../system/read-file'
import { isIgnored } from './ignored-paths'
import type { Issue, ParsedYaml, ValidationResult } from './model/issues'
import type { FileCheck, IssuePlace } from './model/module'
import type { Workspace } from './model/workspace'
import { placeOf } from './workspace-path'

type Syntax = 'yaml' | 'json' | null

const syntaxOf = (path: string): Syntax =>
  /\.ya?ml$/i.test(path) ? 'yaml' : /\.json$/i.test(path) ? 'json' : null

/** Checks the files at or under the given paths; an empty path is the whole Workspace. */
export async function validate(
  workspace: Workspace,
  paths: readonly string[] = [''],
): Promise<ValidationResult> {
  const validators = workspace.registry.modules.flatMap((module) => module.validators ?? [])
  const gathered = await Promise.all(paths.map((path) => filesUnder(workspace, path)))
  const odd = new Set(
    (await Promise.all(paths.map((path) => oddUnder(workspace.root, path)))).flat(),
  )
  const files = [...new Set([...gathered.flat(), ...odd])].sort(comparePlain)
  const checked: string[] = []
  const issues: Issue[] = []
  for (const path of files) {
    const matching = validators.filter((validator) => validator.matches(path))
    const syntax = syntaxOf(path)
    if (matching.length === 0 && !syntax) continue
    checked.push(path)
    const found: Issue[] = []
    if (odd.has(path)) {
      const fix = 'Put the file itself in its place.'
      const message = "This isn't an ordinary file, so it isn't read."
      issues.push({ path, severity: 'error', message, fix })
      continue
    }
    const file = fileCheck(workspace, path, await workspace.readFile(path), found)
    for (const validator of matching) await validator.check(file)
    if (matching.length === 0) checkSyntax(file, syntax)
    issues.push(...inOrder(found))
  }
  return { checked, issues }
}

async function filesUnder(workspace: Workspace, folder: string): Promise<string[]> {
  const { path, absolute } = placeOf(workspace.root, folder)
  const entries = await workspace.list(path)
  if (entries.length === 0 && path && (await isReadableFile(absolute))) return [path]
  const files: string[] = []
  for (const entry of entries) {
    if (entry.kind === 'file') files.push(entry.path)
    else files.push(...(await filesUnder(workspace, entry.path)))
  }
  return files
}

/**
 * What stands in a file's place and is never read, such as a link to a device. Lists leave out
 * links, and so would say nothing of it.
 */
async function oddUnder(root: string, folder: string): Promise<string[]> {
  const { path, absolute } = placeOf(root, folder)
  const entries = await quickEntries(absolute).catch(() => null)
  if (!entries) return (await isOdd(absolute)) ? [path] : []
  const found = entries.map(async (entry) => {
    const inside = path ? `${path}/${entry.name}` : entry.name
    if (entry.isFile() || isIgnored(inside)) return []
    if (entry.isDirectory()) return oddUnder(root, inside)
    return (await isOdd(join(root, inside))) ? [inside] : []
  })
  return (await Promise.all(found)).flat()
}

async function isOdd(absolute: string): Promise<boolean> {
  const found = await quickStat(absolute)
  return found !== null && !found.isDirectory() && !(await hasEnd(absolute).catch(() => false))
}

async function isReadableFile(absolute: string): Promise<boolean> {
  try {
    await access(absolute, constants.R_OK)
    return (await stat(absolute)).isFile()
  } catch {
    return false
  }
}

function checkSyntax(file: FileCheck, syntax: Syntax): void {
  if (syntax === 'yaml') file.yaml()
  if (syntax !== 'json') return
  try {
    JSON.parse(file.text)
  } catch (problem) {
    file.error(`Invalid JSON: ${messageOf(problem)}`, { fix: 'Fix the syntax so the file parses.' })
  }
}

function fileCheck(ws: Workspace, path: string, text: string, issues: Issue[]): FileCheck {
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
  let parsed: ParsedYaml | null | undefined
  return {
    path,
    text,
    ws,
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
  return problems.length > 0 ? null : { value, lineOf }
}

/** One file's issues by line, each said once. */
function inOrder(issues: Issue[]): Issue[] {
  const seen = new Set<string>()
  return issues
    .filter(({ line, message }) => {
      const key = `${line ?? 0} ${message}`
      return !seen.has(key) && seen.add(key)
    })
    .sort((a, b) => (a.line ?? 0) - (b.line ?? 0))
}
