/*
 * Runs whole Syncs against a remote that begins empty, then asks git what went out. The strings
 * given to `sync` are the values that must stay behind. Both tests are one long story each: a step
 * builds on the files, commits and attributes left by the steps before it, so their order matters.
 * A Sync that was stopped is known by its `hits`, one that went through by `ok`.
 */
import { rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { emptyRemote, teammate } from '../../../../test/git-team'
import { temporaryFolder } from '../../../../test/temporary-workspace'
import { packed } from '../../../../test/word-file'

/** Each starts git some dozen times, which a busy machine takes its time for. */
test('nothing of the private store goes out, not even what was committed before', async () => {
  const ana = await teammate('Ana', await emptyRemote())
  await ana.sync()
  await ana.write('a b.md', 'Met\nANA RUIZ today\n')
  await ana.run('add', '-A')
  await ana.run('commit', '-qm', 'By hand')
  await ana.write('c.md', 'x\n')
  const stopped = await ana.sync(['Ana Ruiz'])
  expect(stopped).toMatchObject({ kind: 'private', hits: [{ path: 'a b.md', line: 2 }] })
  // Stopping leaves nothing staged, and the remote is still at the parent of the commit made by
  // hand.
  expect(await ana.run('diff', '--cached', '--name-only')).toBe('')
  expect(await ana.run('ls-remote')).toContain(
    await ana.run('rev-parse', 'HEAD~1').then((id) => id.trim()),
  )
  // Taken out, it doesn't go along in the commit made before either.
  await ana.write('a b.md', 'Met\nsomebody today\n')
  // The file is empty, so only a name can give the hit. It is the folder's: `ana-ruiz` is searched
  // again as `ana ruiz`, and a name has no line, hence null.
  await ana.write('sessions/ana-ruiz/notes.yaml', '')
  expect(await ana.sync(['Ana Ruiz'])).toMatchObject({
    hits: [{ path: 'sessions/ana-ruiz', line: null }],
    message: expect.stringContaining('sessions/ana-ruiz (its name) has a value'),
  })
  await rename(join(ana.root, 'sessions/ana-ruiz'), join(ana.root, 'sessions/s1'))
  expect(await ana.sync(['Ana Ruiz'])).toMatchObject({ ok: true, pushed: 1 })
  const sent = await ana.run('log', '-p', 'origin/main')
  expect(sent).toContain('+somebody today')
  // The dot stands for a blank or a dash, so this covers the text of the first commit as well as
  // the folder's old name.
  expect(sent).not.toMatch(/ana.ruiz/i)
  // Git itself shows no lines of these.
  await ana.run('lfs', 'install', '--local')
  // `* -diff` makes git call every file binary, so the hits below can't come from lines of a diff.
  // The later patterns win for their files: csv goes through LFS, and sav is forced to be text
  // although it is UTF-16.
  await ana.write(
    '.gitattributes',
    '* -diff\n*.csv filter=lfs diff=lfs merge=lfs -text\n*.sav diff\n',
  )
  const wide = Buffer.from('\ufeffname\r\nAna Ruiz\r\n', 'utf16le')
  // `swap16` changes a buffer in place, so it gets a copy; otherwise the other files made from
  // `wide` would turn big-endian too. `subarray(2)` drops the byte order mark.
  const hidden = {
    'answers.sps': 'name\nAna Ruiz\n',
    'forced.sav': wide,
    'raw.csv': 'name\nAna Ruiz\n',
    'ü big.tsv': Buffer.from(wide).swap16(),
    'ü export.tsv': wide,
    'ü plain.tsv': wide.subarray(2),
  }
  for (const [path, text] of Object.entries(hidden)) await ana.write(path, text)
  await ana.write('picture.png', Buffer.from([0, 0, 1, 0, ...Buffer.from('Ana Ruiz')]))
  const searched = await ana.sync(['Ana Ruiz'])
  const hits = (!searched.ok && searched.kind === 'private' && searched.hits) || []
  // Only the hits are sorted, so the keys of `hidden` have to be written in sorted order. Equality
  // also means one hit for each file and none for `picture.png`, whose bytes do hold the value.
  expect(hits.map(({ path }) => path).sort()).toEqual(Object.keys(hidden))
  expect(new Set(hits.map(({ line }) => line))).toEqual(new Set([2]))
  for (const path of Object.keys(hidden)) await rm(join(ana.root, path))
  // Nor what somebody wrote about a commit.
  await ana.write('sessions/s1/more.md', 'y\n')
  await ana.run('add', '-A')
  // The value is broken over two lines of the message, so the log is asked for `Ruiz` alone.
  await ana.run('commit', '-qm', 'Thanks to Ana\nRuiz')
  expect(await ana.sync(['Ana Ruiz'])).toMatchObject({ ok: true, pushed: 1 })
  expect(await ana.run('log', 'origin/main')).not.toContain('Ruiz')
  // Nor a tag, which tells more than its commit.
  await ana.run('config', 'push.followTags', 'true')
  // `-a` matters: `push.followTags` sends annotated tags only.
  await ana.run('tag', '-am', 'After Ana Ruiz', 'v1')
  await ana.write('sessions/s1/more.md', 'z\n')
  expect(await ana.sync(['Ana Ruiz'])).toMatchObject({ ok: true, pushed: 1 })
  expect(await ana.run('ls-remote', '--tags')).toBe('')
  // What the team has is no news.
  await ana.write('sessions/s1/more.md', 'x\n')
  expect(await ana.sync(['sessions'])).toMatchObject({ ok: true })
  // A check that fails is no check.
  const failing = join(await temporaryFolder(), 'git')
  // Stands in for git: it fails when asked for the lines of a diff, which `privateHits` does with
  // `-U0`, and hands everything else to the real one.
  await writeFile(
    failing,
    '#!/bin/sh\ncase "$*" in *" -U0 "*) echo broken >&2; exit 1;; esac\nexec git "$@"\n',
    { mode: 0o755 },
  )
  await ana.write('sessions/s1/more.md', 'z\n')
  expect(await ana.sync(['Somebody'], failing)).toMatchObject({
    kind: 'failed',
    message: "Git couldn't check the changes: broken",
  })
})

test('a document is searched all over, also in git LFS, and names its places', async () => {
  const ana = await teammate('Ana Ruiz', await emptyRemote())
  await ana.run('lfs', 'install', '--local')
  await ana.write('.gitattributes', 'large.docx filter=lfs diff=lfs merge=lfs -text\n')
  const original = (header: string) =>
    packed({
      'word/document.xml': '<w:t>Somebody called.</w:t>',
      'word/header1.xml': `<w:t>${header}</w:t>`,
      'docProps/core.xml': '<dc:creator>Ruiz, Ana</dc:creator>',
    })
  for (const path of ['a.docx', 'large.docx']) await ana.write(path, original('Rose, 3 May'))
  const place = 'in the header'
  // One hit for each file, although `Ana` is also in `docProps/core.xml`: the creator doesn't
  // count.
  expect(await ana.sync(['Rose', 'Ana'])).toMatchObject({
    hits: [
      { path: 'a.docx', place },
      { path: 'large.docx', place },
    ],
    message: expect.stringContaining('a.docx (in the header), large.docx (in the header) have'),
  })
  for (const path of ['a.docx', 'large.docx']) await ana.write(path, original('S01, 3 May'))
  // Git takes this for text, in which a font has the name.
  await ana.write('a.rtf', '{\\rtf1{\\fonttbl{\\f0 Rose;}}\nHi}')
  await ana.write('scan.pdf', '%PDF-1.7 and no text')
  // The pattern is anchored at the end, so the PDF is the only file named as not searched, and it
  // doesn't stop the Sync.
  expect(await ana.sync(['Rose', 'Ana'])).toMatchObject({
    ok: true,
    message: expect.stringMatching(/\. Not searched for names: scan\.pdf\.$/),
  })
})
