import { readFile } from 'node:fs/promises'

/** What the app's texts call after macOS, and its name on other systems. */
const WORDS = [
  [/\b((?:this|that|your|their|another|the|a|each|every) )Mac\b/gi, '$1computer'],
  [/\b(two )Macs\b/g, '$1computers'],
  [/(['’]s )Mac\b/g, '$1computer'],
  [/\b(?:Reveal|Show) in Finder\b/g, 'Show in folder'],
  [/\b(in the )Finder\b/gi, '$1file manager'],
  [/\binstall (?:Apple’s|the) Command Line Tools\b/g, 'install git'],
  [/\bin Terminal\b/g, 'in a terminal'],
  [/\bthe Keychain\b/g, 'a credential helper'],
  [/\bHomebrew\b/g, 'apt'],
  [/\bbrew install\b/g, 'sudo apt install'],
]

/** Headings in a team's files and names of files: they are the same on every machine. */
const IN_FILES = /'# Quillmoor|\(this Mac/

const mac = process.platform === 'darwin'
const inSystemWords = (code) =>
  code
    .split('\n')
    .map((line) =>
      IN_FILES.test(line)
        ? line
        : WORDS.reduce((text, [words, own]) => text.replace(words, own), line),
    )
    .join('\n')

/** The texts are written for macOS: where the app is built for another system, it says its words. */
export const systemWordsInPage = {
  name: 'system-words',
  enforce: 'pre',
  transform: (code, file) =>
    mac || file.includes('node_modules') || !/\.tsx?$/.test(file) ? null : inSystemWords(code),
}

/** The same for the app and the tool. */
export const systemWords = {
  name: 'system-words',
  setup(build) {
    if (mac) return
    build.onLoad({ filter: /\/(?:app|cli|core)\/.*\.ts$/ }, async ({ path }) =>
      path.includes('node_modules')
        ? null
        : { contents: inSystemWords(await readFile(path, 'utf8')), loader: 'ts' },
    )
  },
}
