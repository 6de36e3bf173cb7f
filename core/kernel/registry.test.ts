/*
 * Checks how a list of modules becomes one registry, mainly by the exact messages with which
 * clashing claims are refused. Small builders make modules with just the fields a case needs, and
 * later tests reuse them for new IDs and for evidence. The evidence test resolves good and
 * malformed references in one call, to show that a bad one gets its own reason and doesn't spoil
 * its neighbours.
 */
import { describe, expect, test } from 'vitest'
import { ModuleRegistryError } from './model/errors'
import type { EntityType, Module } from './model/module'
import type { Workspace } from './model/workspace'
import { createRegistry, newIdOf } from './registry'

/**
 * The rest is spread last, so a case can replace any of the empty defaults.
 */
const module = (id: string, rest: Partial<Module> = {}): Module => ({
  id,
  label: id,
  entityTypes: [],
  folders: [],
  ...rest,
})
/**
 * The type's id is derived from the prefix, so types('a-', 'a-') repeats the id as well, and the
 * registry reports that before it compares prefixes.
 */
const types = (...prefixes: string[]): { entityTypes: EntityType[] } => ({
  entityTypes: prefixes.map((idPrefix) => ({ id: `t.${idPrefix}`, label: idPrefix, idPrefix })),
})
const command = (name: string) => ({ cli: [{ name, summary: '', usage: '', run: () => 0 }] })
/**
 * The resolver fails on purpose: its message, lost, shows that a well-formed reference got as far
 * as being resolved.
 */
const evidence = (type: string) => ({
  evidence: [{ type, label: type, resolve: async () => Promise.reject(new Error('lost')) }],
})

describe('a module is refused that claims what isn’t its own', () => {
  // A claim can clash with the kernel, with an earlier module or within one module, as the folder
  // x listed twice does. Of the prefixes, ab-c- has a dash in the middle, 1a- starts with a digit,
  // and s is the beginning of study-.
  test.each<[string, Module[]]>([
    ['CLI command undo of a is already registered by kernel', [module('a', command('undo'))]],
    [
      'Skill write of b is already registered by a',
      [module('a', { skills: { write: '' } }), module('b', { skills: { write: '' } })],
    ],
    ['Module registered twice: a', [module('a'), module('a')]],
    ['Folder insights of a is already owned by kernel', [module('a', { folders: ['insights'] })]],
    ['Folder x of a is already owned by a', [module('a', { folders: ['x', 'x'] })]],
    ['Entity type registered twice: t.a-', [module('a', types('a-', 'a-'))]],
    ['Invalid ID prefix for t.ab-c-: ab-c-', [module('a', types('ab-c-'))]],
    ['Invalid ID prefix for t.1a-: 1a-', [module('a', types('1a-'))]],
    ['ID prefix study- of t.study- clashes with s of t.s', [module('a', types('s', 'study-'))]],
    [
      'Evidence type note of b is already registered by a',
      [module('a', evidence('note')), module('b', evidence('note'))],
    ],
  ])('%s', (message, modules) => {
    // Given an error object, toThrow compares the whole message; a string would match a part of
    // it, too.
    expect(() => createRegistry(modules)).toThrow(new ModuleRegistryError(message))
  })

  test('but not one that only comes close', () => {
    // S differs from study- by case, and st- shares two letters with it, but neither is the
    // beginning of the other.
    createRegistry([module('a', { ...command('sync'), ...types('S', 'study-', 'st-', 'R') })])
  })
})

test('new IDs belong to their type', () => {
  const registry = createRegistry([module('a', types('study-', 'R'))])
  const id = newIdOf(registry, 't.study-')
  expect(id).toMatch(/^study-[0-9abcdefghjkmnpqrstvwxyz]{10}$/)
  expect(registry.typeOfId(id)?.id).toBe('t.study-')
  // A bare prefix is no ID: at least one character has to follow it.
  expect(registry.typeOfId('study-')).toBeUndefined()
  expect(() => newIdOf(registry, 'pet')).toThrow('Unknown entity type: pet')
})

test('evidence that can’t be shown says why, each in its place', async () => {
  const registry = createRegistry([module('a', evidence('source-note'))])
  const note = { type: 'source-note', v: 1, id: 'note-1' }
  // The resolver ignores the Workspace, so an empty object will do. Version 2 is refused as newer,
  // while 1.5 isn't taken for a version at all.
  const resolved = await registry.evidence.resolve({} as Workspace, [
    note,
    { ...note, v: 2 },
    { ...note, v: 1.5 },
    { ...note, type: 'response-note' },
    { ...note, type: 'dream' },
    { ...note, id: '' },
    { v: 1, id: 'x' },
    'note-1',
  ])
  // An item without a reason gives false at its place, so a reference that resolved by mistake
  // would fail the comparison.
  expect(resolved.map((each) => 'reason' in each && each.reason)).toEqual([
    'lost',
    'Written by a newer version of the app (format 2).',
    'An Evidence Reference needs a format version `v` (currently 1).',
    "Response note evidence isn't supported in this version yet.",
    'Unknown evidence type “dream”.',
    'An Evidence Reference needs the `id` of what it points at.',
    'An Evidence Reference needs a `type`, e.g. `transcript-note`.',
    'An Evidence Reference is a map with `type`, `v` and `id`.',
  ])
  // The last input was a plain string. Its ref still has all three fields, so the shape is the
  // same as for a proper reference.
  expect(resolved.at(-1)?.ref).toEqual({ type: 'unknown', v: 0, id: '' })
})
