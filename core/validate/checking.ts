import type { Module } from '../kernel/model/module'
import { evidenceVariants } from '../research/evidence/variants'
import { validators } from '.'

/** As much of research as checks its files: after each edit an agent waits for that to load. */
export const checkingModule: Module = {
  id: 'research',
  label: 'Research',
  entityTypes: [],
  folders: [],
  validators,
  evidence: evidenceVariants,
}
