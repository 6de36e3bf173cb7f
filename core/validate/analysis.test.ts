/*
 * Checks what is reported for an Analysis's record and for its scripts, each given as text to
 * `expectIssues` with the issues it should lead to. All cases share one workspace, made once
 * before the tests. An expected issue starts with the line of the text it belongs to: `outputs:
 * none` stands on the second line, so its issue starts with 2.
 */
import { test } from 'vitest'
import { expectIssues } from '../../test/issues'
import { temporaryWorkspace } from '../../test/temporary-workspace'

const FOLDER = 'studies/a/analyses/fees'
/**
 * The cases lean on these files: `analysis.R` holds `now`, so a record with `script: then` is out
 * of date, and `copy` already uses the ids that must be found twice. The record in `broken` can't
 * be parsed, and no case expects an issue from that.
 */
const place = await temporaryWorkspace({
  files: {
    [`${FOLDER}/analysis.R`]: 'now',
    [`${FOLDER}/outputs/t.csv`]: 'a\n1\n',
    'studies/b/analyses/copy/analysis.yaml':
      'id: an-copied0000\noutputs: [text, { id: qr-copied0000 }]\n',
    'studies/b/analyses/broken/analysis.yaml': 'id: [',
  },
})

/**
 * This file exists in the workspace, so outputs that list it aren't told that it is missing.
 */
const FILES = 'kind: table, files: [outputs/t.csv]'

// A text with nothing after it, like the first, must lead to no issue.
test.each<[text: string, ...issues: string[]]>([
  [
    `id: an-a000000000\noutputs: [{ id: qr-a000000000, title: T, description: D, ${FILES} }]\nrun: { outcome: ok }\n`,
  ],
  ['- a', '1! analysis.yaml must be a mapping with id and outputs.'],
  [
    'id: an-copied0000\noutputs: none\nscript: then\nrun:\n  outcome: failed\n',
    '1! Analysis id an-copied0000 is also used by studies/b/analyses/copy.',
    '2! outputs must be a list.',
    '3? The outputs are out of date: analysis.R changed since the last run.',
    "5? The last run didn't finish: failed",
  ],
  [
    `id: an-1
outputs:
  - text
  - { id: qr-a000000000, name: n, title: T, ${FILES}, description: D, hash: h }
  - { id: qr-a000000000, name: n, kind: plot, title: "", files: [../../../../../x.csv], note: 1 }
  - { id: qr-copied0000, kind: value }
run: { outcome: failed, error: "One\\nTwo" }
`,
    '1! Analysis id "an-1" must be an- followed by',
    '3! Output 1 must be a mapping.',
    '4? “T”: its description was written for an earlier version of the output.',
    '5! “”: id qr-a000000000 is used twice.',
    '5! “”: two outputs are named n.',
    '5! “”: kind must be table, chart or value.',
    '5! Output 3 needs a title.',
    '5! “”: note must be text.',
    '5! “”: ../../../../../x.csv is missing.',
    '6! Output 4: id qr-copied0000 is also used by studies/b/analyses/copy.',
    '6! Output 4 needs a title.',
    '6! Output 4 lists no files.',
    "7? The last run didn't finish: One The outputs are those of the run before.",
  ],
])('an Analysis’s record: %j', (text, ...issues) =>
  expectIssues(place, `${FOLDER}/analysis.yaml`, text, issues),
)

test('scripts read data through the helper only', () =>
  expectIssues(
    place,
    `${FOLDER}/lib/plot.r`,
    `d <- qm_data("wave") # not data.csv
d <- read.csv("../../surveys/wave/data.csv")
list.files("~/Library/Application Support/quillmoor/private")
get("research.dataset.ds-k3v9x2m4qa"); read.csv("data.csv")
mydata.csv <- "surveys"
`,
    [
      '2? This script reads a Dataset’s files directly.',
      '3! This script names the private store',
      '4! This script names the private store',
    ],
  ))
