/*
 * Merges a list of modules into one registry, or throws a ModuleRegistryError at the first claim
 * that collides. Maps from name to owner start out with the kernel's names, so taking one of those
 * fails just like taking another module's. Modules are handled in order: the earlier one keeps the
 * name, and the message blames the later. Entity types get prefixes that can't be confused, which
 * is what lets an ID be traced back to its type.
 */
import { randomBytes } from 'node:crypto'
import { messageOf } from '../base/errors'
import { createEvidenceRegistry } from './evidence'
import { ModuleRegistryError } from './model/errors'
import type { EntityType, Module } from './model/module'
import type { EvidenceRegistry, ModuleRegistry } from './model/workspace'
import { APP_FOLDER } from './workspace-path'

/** Commands of the tool that no module may take. */
const KERNEL_CLI = ['validate', 'open', 'seek', 'focus', 'history', 'undo', 'help'] as const
/** Folders that every Workspace has, whatever its modules. */
export const SHARED_FOLDERS = ['skills', 'insights'] as const
const RESERVED_FOLDERS = [...SHARED_FOLDERS, APP_FOLDER, '.claude']

/** Without i, l, o and u, which people misread. */
const ID_ALPHABET = '0123456789abcdefghjkmnpqrstvwxyz'
/**
 * Ten characters out of 32 carry 50 random bits, about 10^15 possible IDs for each type.
 */
const ID_LENGTH = 10
/**
 * One dash is allowed, at the end: study- and R pass, ab-c- doesn't.
 */
const ID_PREFIX = /^[A-Za-z][A-Za-z0-9]*-?$/

/** Older than any: whoever doesn't say writes over nobody's texts. */
const NO_RELEASE = '0.0.0'

/** Refuses modules that claim what the kernel or another module owns. */
export function createRegistry(modules: readonly Module[], release = NO_RELEASE): ModuleRegistry {
  // Makes a new map on each call, because claim writes into it and the next registry must start
  // with the kernel's names alone.
  const kernel = (names: readonly string[]) => new Map(names.map((name) => [name, 'kernel']))
  const commands = kernel(KERNEL_CLI)
  const folders = kernel(RESERVED_FOLDERS)
  const skills = new Map<string, string>()
  const ids = new Set<string>()
  const types = new Map<string, EntityType>()

  for (const module of modules) {
    const claim = (owners: Map<string, string>, name: string, what: string, verb: string) => {
      const owner = owners.get(name)
      if (owner) refuse(`${what} ${name} of ${module.id} is already ${verb} by ${owner}`)
      owners.set(name, module.id)
    }
    // Commands and skills are claimed before the module's id is checked, so a module listed twice
    // that has a command is refused for the command, not for its id.
    for (const { name } of module.cli ?? []) claim(commands, name, 'CLI command', 'registered')
    for (const name of Object.keys(module.skills ?? {})) claim(skills, name, 'Skill', 'registered')
    if (ids.has(module.id)) refuse(`Module registered twice: ${module.id}`)
    ids.add(module.id)
    for (const folder of module.folders) claim(folders, folder, 'Folder', 'owned')
    for (const type of module.entityTypes) addType(types, type)
  }

  return {
    release,
    modules,
    types,
    evidence: evidenceOf(modules),
    entityType: (id) => types.get(id),
    // At most one type can match, since addType admits no prefix that begins another; the order of
    // the types doesn't matter. The length check keeps a bare prefix from passing as an ID.
    typeOfId: (id) =>
      [...types.values()].find(
        ({ idPrefix }) => id.length > idPrefix.length && id.startsWith(idPrefix),
      ),
  }
}

function addType(types: Map<string, EntityType>, type: EntityType): void {
  const { id, idPrefix } = type
  if (types.has(id)) refuse(`Entity type registered twice: ${id}`)
  if (!ID_PREFIX.test(idPrefix)) refuse(`Invalid ID prefix for ${id}: ${idPrefix}`)
  for (const other of types.values()) {
    // Both directions are needed, as either prefix may be registered first. With s and study- side
    // by side, an ID like study-4k would belong to both. Equal prefixes clash as well, because a
    // string starts with itself.
    if (other.idPrefix.startsWith(idPrefix) || idPrefix.startsWith(other.idPrefix)) {
      refuse(`ID prefix ${idPrefix} of ${id} clashes with ${other.idPrefix} of ${other.id}`)
    }
  }
  types.set(id, type)
}

function evidenceOf(modules: readonly Module[]): EvidenceRegistry {
  try {
    return createEvidenceRegistry(modules)
  } catch (problem) {
    // Gives evidence clashes the same error class as the others. As refuse returns never, the
    // function needs no return after the catch.
    refuse(messageOf(problem))
  }
}

function refuse(message: string): never {
  throw new ModuleRegistryError(message)
}

/** A new stable ID: the type's prefix and ten random characters. */
export function newIdOf(registry: ModuleRegistry, entityType: string): string {
  const type = registry.entityType(entityType)
  if (!type) throw new ModuleRegistryError(`Unknown entity type: ${entityType}`)
  // A byte has 256 values, a multiple of 32, so each character is equally likely: 75 % 32 is 11,
  // which picks b. An alphabet of another length would need another way to choose.
  const characters = Array.from(randomBytes(ID_LENGTH), (byte) => ID_ALPHABET[byte % 32])
  return type.idPrefix + characters.join('')
}
