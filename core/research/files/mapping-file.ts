import { readMapping } from '../../base/yaml'

/** A YAML record file as `parsedFile` keeps it; a broken one reads as empty. */
export const mappingFile = { name: 'yaml-mapping', parse: readMapping }
