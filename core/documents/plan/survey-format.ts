/*
 * Turns a survey's Markdown into questions, and question types into words. Control runs from the
 * text, cut at its headings into sections with line numbers, type line and options, to the
 * questions built on them, which leave out headings that merely group others. Two views of the
 * same lines are used side by side: the visible one, with comments and code blanked, decides what
 * counts, while the written one tells whether a line is really empty. Both must match line by
 * line, since a number found in one is an index into the other.
 */
import { headingOf, plainTitle, splitLines, visibleLines } from '../model/markdown-lines'
import { DEFAULT_SCALE, type QuestionType, type Scale, type SurveyQuestion } from '../model/survey'

/** An answer option with all lines that belong to it. */
export interface SurveyOption {
  text: string
  /**
   * As written, such as `-` or `2)`; its last character is used again when options are renumbered.
   */
  marker: string
  /** Line numbers from 0; the end is exclusive and behind its last filled line. */
  start: number
  end: number
}

/** A heading and what follows it, up to the next heading. */
export interface SurveySection {
  line: number
  level: number
  title: string
  question: string | null
  /** Of the first `Type:` line; null without one. */
  typeLine: number | null
  /**
   * Kept even where parseType doesn't know the type, so that the words can still be shown.
   */
  typeText: string | null
  options: SurveyOption[]
  /** There is an empty line between two options. */
  isLoose: boolean
}

/** `Type: open`, also with marks around the word; the marks before the type's text belong to it. */
const TYPE_LINE = /^[ \t]*[*_]*type[*_]*[ \t]*:[ \t*_]*(.*)$/i
/**
 * One blank at most may stand before the marker. With two, or a tab, the line matches CONTINUED
 * instead and belongs to the option above.
 */
const OPTION = /^ ?([-*+]|\d+[.)])[ \t]+(\S.*)$/
const CONTINUED = /^(?:[ \t]{2,}|\t)\S/
/**
 * The look-arounds ask for whole words in any script, where `\b` knows only ASCII letters:
 * “Screening” counts, “Screenshots” doesn't.
 */
const ABOUT_RESPONDENT =
  /(?<![\p{L}\p{N}])(?:screen|screening|screener|demographics?|about you|profile)(?![\p{L}\p{N}])/iu

/** The part of a written line before its type's text. */
export const typePrefix = (line: string): string | null => {
  // The match runs to the line's end, so cutting the captured text off leaves the prefix:
  // `**Type:** open` gives `**Type:** `.
  const text = TYPE_LINE.exec(line)?.[1]
  return text === undefined ? null : line.slice(0, line.length - text.length)
}

export function surveySections(markdown: string): SurveySection[] {
  const written = splitLines(markdown)
  const lines = visibleLines(markdown)
  const visible = lines.map(({ text, isCode }) => (isCode ? '' : text))
  const headings = visible.flatMap((text, line) => {
    const heading = headingOf(text)
    return heading ? [{ line, ...heading }] : []
  })
  // A level 1 heading that comes first is the document's title; a later one stays a section.
  if (headings[0]?.level === 1) headings.shift()
  return headings.map(({ line, level, text }, index) => {
    // The next heading of whatever level ends the section, so a group never takes in the type or
    // options of its questions.
    const end = headings[index + 1]?.line ?? visible.length
    const typeLine = visible.findIndex((each, at) => at > line && at < end && TYPE_LINE.test(each))
    return {
      line,
      level,
      title: plainTitle(text),
      question: lines[line]!.id,
      typeLine: typeLine < 0 ? null : typeLine,
      typeText: typeLine < 0 ? null : TYPE_LINE.exec(visible[typeLine]!)![1]!.trim(),
      ...optionsIn(visible, written, line + 1, end),
    }
  })
}

/**
 * Reads the section's first list. Text before it is passed over; after an option, an unindented
 * line that is no option ends the list, even a comment, which is blank in `visible` but not in
 * `written`. An empty line by itself doesn't move `end`.
 */
function optionsIn(visible: string[], written: string[], start: number, end: number) {
  const options: SurveyOption[] = []
  let isLoose = false
  let afterBlank = false
  for (let line = start; line < end; line++) {
    const [, marker, text] = OPTION.exec(visible[line]!) ?? []
    const last = options.at(-1)
    if (marker && text) {
      // Only a gap right above an option counts, not one between an option and its own indented
      // text.
      isLoose ||= afterBlank && last !== undefined
      options.push({ text: text.trim(), marker, start: line, end: line + 1 })
    } else if (!last) continue
    else if (CONTINUED.test(visible[line]!) || CONTINUED.test(written[line]!)) last.end = line + 1
    else if (written[line]!.trim()) break
    afterBlank = !written[line]!.trim()
  }
  return { options, isLoose }
}

/**
 * A heading with a type line is a question even when deeper headings follow.
 */
const isGroup = (section: SurveySection, next: SurveySection | undefined): boolean =>
  section.typeLine === null && next !== undefined && next.level > section.level

/** The questions of a survey text, in file order. */
export function parseSurvey(markdown: string): SurveyQuestion[] {
  const sections = surveySections(markdown)
  const questions: SurveyQuestion[] = []
  let groups: SurveySection[] = []
  for (const [index, section] of sections.entries()) {
    const { line, level, title, question, typeText, options } = section
    // What stays are the headings around this one, outermost first: a `##` drops an earlier `##`
    // or `###`.
    groups = groups.filter((group) => group.level < level)
    if (isGroup(section, sections[index + 1])) {
      groups.push(section)
      continue
    }
    questions.push({
      line,
      level,
      text: title,
      question,
      ...parseType(typeText ?? ''),
      typeText,
      options: options.map((option) => option.text),
      group: groups.at(-1)?.title ?? null,
      profile: groups.some((group) => ABOUT_RESPONDENT.test(group.title)),
    })
  }
  return questions
}

/**
 * The first name of each type is the one typeInWords writes. All must be in lower case, as
 * parseType compares in lower case.
 */
const TYPE_NAMES: Record<Exclude<QuestionType, 'scale'>, string[]> = {
  single: [
    'single choice',
    'single',
    'single-choice',
    'single select',
    'single-select',
    'one answer',
  ],
  multiple: [
    'multiple choice',
    'multiple',
    'multiple-choice',
    'multi select',
    'multi-select',
    'multiple select',
    'multiple-select',
    'check all',
    'check all that apply',
  ],
  open: ['open', 'open ended', 'open-ended', 'open text', 'free text', 'text'],
}

const SCALE = /^scale\s+(-?\d+)\s*(?:–|-|to)\s*(-?\d+)\s*(?:\((.*)\))?$/is
/**
 * A label ends only where a separator, a number and `=` follow, so in `-2 = No, never; 2 = Yes,
 * 100 %` both commas stay in their labels.
 */
const LABEL = /(-?\d+)\s*=\s*(.*?)\s*(?=[,;]\s*-?\d+\s*=|$)/gs

/** What a `Type:` line says; null for anything the app doesn't know. */
export function parseType(written: string): { type: QuestionType | null; scale: Scale | null } {
  const text = written.trim()
  const [, from, to, ends = ''] = SCALE.exec(text) ?? []
  // These are still strings, so an end of `0` passes the test.
  if (from && to) {
    const min = Number(from)
    const max = Number(to)
    const labels = new Map([...ends.matchAll(LABEL)].map(([, end, label]) => [Number(end), label]))
    const scale = { min, max, minLabel: labels.get(min) ?? '', maxLabel: labels.get(max) ?? '' }
    return { type: 'scale', scale }
  }
  const name = text.toLowerCase()
  if (name === 'scale') return { type: 'scale', scale: null }
  const found = Object.entries(TYPE_NAMES).find(([, names]) => names.includes(name))
  return { type: (found?.[0] as QuestionType) ?? null, scale: null }
}

/** As the app writes a type. */
export function typeInWords(type: QuestionType, scale: Scale | null): string {
  if (type !== 'scale') return TYPE_NAMES[type][0]!
  const { min, max, minLabel, maxLabel } = scale ?? DEFAULT_SCALE
  const labels = [
    [min, minLabel.trim()],
    [max, maxLabel.trim()],
  ].filter(([, label]) => label)
  const named = labels.map(([end, label]) => `${end} = ${label}`).join(', ')
  return `scale ${min}–${max}${named && ` (${named})`}`
}
