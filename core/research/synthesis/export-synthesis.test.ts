/*
 * Checks the export from Workspace files through to the finished text, then its helpers alone. The
 * first test builds a temporary Study and runs the command on it, so resolving, ordering and
 * wording are covered together. The others pass strings straight in to check inline citations,
 * HTML and lists.
 */
import { expect, test } from 'vitest'
import { analysisFiles, findingFiles, idOf, sessionFiles } from '../../../test/study-files'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import type { ResearchEvidence } from '../../records/model/evidence-records'
import { runResearch as run } from '../../records/run-research'
import { withAttributions } from './export-texts'
import { markdownHtml, nestHeadings } from './markdown-html'

const cite = (name: string) => `[[${idOf('note-', name)}]]`

test('a synthesis reads as a document with quotes, times and survey results', async () => {
  // In `cited`, a plus supports and a minus contradicts; `gone` has no Note in the Session files,
  // so it can't be resolved. Times are in seconds: 741 is 12 × 60 + 21, shown as 12:21.
  const { workspace } = await temporaryWorkspace({
    files: {
      'studies/a/study.yaml': 'name: Onboarding <2>\n',
      'studies/a/synthesis/summary.md': `---\nfindings: []\n---\n# Short\nThey leave ${cite('a')}.`,
      ...sessionFiles('a', 'S01', { a: 741 }),
      ...sessionFiles('a', 'S02', { boss: 3 }, 'kind: stakeholder\n'),
      ...analysisFiles('a', 'churn', 'n', 2120),
      'studies/a/sessions/s01/transcript.yaml': 'session: S01\nlanguage: de-AT\nsegments: []\n',
      ...findingFiles('a', 'x', {
        cited: '+boss -a +gone +qr:n',
        narrative: `# Context\nGave up ${cite('gone')}.`,
      }),
    },
  })
  const { markdown, html, fragment } = await run(workspace, 'exportSynthesis', 'studies/a')
  // S02 is a stakeholder Session, so one Session is counted and the supporting quote gives no
  // count: the line begins with the exception. `# Short` is nested under level 2 as `###`, `#
  // Context` under level 3 as `####`.
  expect(markdown).toBe(`# Onboarding <2>: synthesis

1 session · 1 finding

## Key takeaway

### Short
They leave (S01, 12:21).

## Findings

### 1. Finding x

except S01 · **2,120 respondents**

#### Context
Gave up.

> “Said a”
> — S01, 12:21, in German (contradicts)

*Stakeholders said*

> “Said boss”
> — Stakeholder, 0:03

*Survey:* “Result n”, n = 2,120
`)
  expect(html).toContain('<title>Onboarding &lt;2&gt;: synthesis</title>')
  expect(html).toContain(`<main>\n${fragment}</main>`)
  expect(fragment).toContain(
    '<blockquote class="quote quote--contra" dir="auto"><p>“Said a”</p><p class="who">— S01, 12:21, in German (contradicts)</p></blockquote>',
  )
})

// Removed tokens side by side make one gap: `One [[x]] [[x]] two  three` keeps a single blank
// there, while the double blank further on stays as it is.
test.each([
  ['Gave up [[n]].', 'Gave up (S03).'],
  ['Gave up [[x]].', 'Gave up.'],
  ['S03 gave up [[n]].', 'S03 gave up.'],
  ['As S03 left. [[n]] Then more.', 'As S03 left. Then more.'],
  [
    'S03 came.\nOthers [[n]] left, S031 too. And S03.',
    'S03 came.\nOthers (S03) left, S031 too. And S03.',
  ],
  ['- S03\n- [[code-a]] Left [[n]]', '- S03\n- Left (S03)'],
  ['One [[x]] [[x]] two  three', 'One two  three'],
  ['- [[code-a]] Point\n- [[x]]', '- Point\n-'],
  ['Open .gitignore ( [[x]] ) now [[x]]\nNext', 'Open .gitignore () now\nNext'],
  ['```\nlist[[0]]  = x\n```', '```\nlist[[0]]  = x\n```'],
])('%j is exported as %j', (markdown, text) => {
  // No `time` is given, so the attribution can be left out where the name already stands nearby;
  // with a time it would be added regardless.
  const found = { ref: { type: 'transcript-note' }, sessions: ['S03'] } as ResearchEvidence
  expect(withAttributions(markdown, new Map([['n', found]]))).toBe(text)
})

test('Markdown becomes HTML that can’t run anything', () => {
  const markdown = [
    '## A *b* <script>',
    '- [x](javascript:alert(1)) [y](https://a.b/?q="1")',
    '1. one',
    '| a | b |',
    '|---|---|',
    '| 1 | `<` |',
    '> q\n> r',
  ].join('\n')
  // The address of the `javascript:` link ends at the first closing parenthesis, so the link is
  // reduced to its text and the second parenthesis remains.
  expect(markdownHtml(markdown, 2)).toBe(`<h3>A <em>b</em> &lt;script&gt;</h3>
<ul>
<li>x) <a href="https://a.b/?q=&quot;1&quot;">y</a></li>
</ul>
<ol>
<li>one</li>
</ol>
<table><thead><tr><th>a</th><th>b</th></tr></thead><tbody><tr><td>1</td><td><code>&lt;</code></td></tr></tbody></table>
<blockquote><p>q<br>r</p></blockquote>`)
  expect(nestHeadings('# A\n```\n# no\n```\n### B', 3)).toBe('#### A\n```\n# no\n```\n###### B')
})

test('a list keeps its numbers and, where it may, what stands inside its items', () => {
  const markdown = '1. a\n   - b\n   - c\n2. d\n\n   More.\n\n3. e\n- f'
  const nested = markdownHtml(markdown, 1, { nested: true }).replaceAll('\n', '')
  expect(nested).toBe(
    '<ol><li>a<ul><li>b</li><li>c</li></ul></li><li>d<p>More.</p></li><li>e</li></ol><ul><li>f</li></ul>',
  )
  // Without `nested` the list is broken up at its inner blocks, and `start` carries the numbering
  // on at 2 and 3.
  expect(markdownHtml(markdown, 1).replaceAll('\n', '')).toBe(
    '<ol><li>a</li></ol><ul><li>b</li><li>c</li></ul><ol start="2"><li>d</li></ol><p>More.</p><ol start="3"><li>e</li></ol><ul><li>f</li></ul>',
  )
})
