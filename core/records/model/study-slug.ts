import { slugify } from '../../base/text'

/** The folder of a Study whose name has no letter of the Latin alphabet and no digit. */
export const UNNAMED_STUDY = 'study'

export const isUnnamedStudy = (folder: string): boolean => /^study(-\d+)?$/.test(folder)

/** A Study's name as its folder's; empty when it has no letter or digit of any script. */
export const studySlug = (name: string): string =>
  slugify(name) || (/[\p{L}\p{N}]/u.test(name) ? UNNAMED_STUDY : '')
