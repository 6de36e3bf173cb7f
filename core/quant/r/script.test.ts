/*
 * Checks, without starting R, which packages are read out of a script's text and how values become
 * R source. The names are compared as one joined string, so their sorted order is tested as well.
 */
import { expect, test } from 'vitest'
import { rValue } from './literals'
import { drawsCharts, packagesOf } from './script'

test.each([
  [
    'library(dplyr); require( "tidyr" )\nrequireNamespace(\'ragg\', quietly = TRUE)',
    'dplyr ragg tidyr',
  ],
  ['scales::percent(1); MASS:::x # library(never)\nstats ::sd', 'MASS scales'],
  ['library(p, character.only = TRUE); requireNamespace(p); library("x", character.only = T)', 'x'],
  ['d$`Plan::Pro` == "a::b"; c("#fff", \'#\'); x::y() # don\'t\nlibrary(z)', 'x z'],
  [
    'if (requireNamespace("x", quietly = TRUE)) x::y()\nhas_z <- require(z); if (!suppressWarnings(require(w))) v::u()',
    'v',
  ],
  ['library(help = "stats"); mylibrary(a); my.library(b)', ''],
])('the script %j needs %s', (script, packages) => {
  expect(packagesOf(script).join(' ')).toBe(packages)
})

test.each([
  ['qm_chart (p, "T")', true],
  ['library(ggplot2)', true],
  ['my_qm_chart(p); ggplot22', false],
])('whether %j draws charts', (script, draws) => {
  expect(drawsCharts(script)).toBe(draws)
})

test('values reach R as data, never as code', () => {
  expect(rValue({ a: null, b: [], c: ['x'], d: [1, true], e: Number.NaN })).toBe(
    'list(`a` = NULL, `b` = character(0), `c` = c("x"), `d` = list(1, TRUE), `e` = NA)',
  )
  // The quote, the backslash and the line break come out escaped, U+0001 vanishes, é and the emoji
  // become `\U{…}` with their code points, and the half sign d83d at the end turns into fffd.
  expect(rValue('"); q("\\\n\u0001é😀\ud83d')).toBe(
    '"\\"); q(\\"\\\\\\n\\U{e9}\\U{1f600}\\U{fffd}"',
  )
})
