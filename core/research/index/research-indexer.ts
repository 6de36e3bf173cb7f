/*
 * Turns the YAML files of research records into index entries. For a changed text, index parses
 * it, finds the first form in FILES that fits the path and passes the mapping to that kind's
 * function. That function calls entity to name an id and, for kinds with a table, row to fill it.
 * The keys given to row are the columns declared in tables, so a new field has to be added in both
 * places. Text that isn't a mapping gives no entries.
 */
import { basename, dirname } from '../../base/text'
import { asMapping, isMapping, type Mapping, readYaml } from '../../base/yaml'
import { documentKindOf } from '../../documents/model/document-kinds'
import type { IndexContext, Indexer } from '../../kernel/model/module'
import { writtenText } from '../../records/files/record-fields'
import { CODEBOOK_FILE, pathForm } from '../../records/model/paths'
import { attributesOf } from '../../sessions/model/session'
import { parseCodeEntries, parseDimensionEntries } from '../codebook/codebook-entries'

/**
 * Other types aren't turned into text: a name written as the number 2024 becomes null.
 */
const textOrNull = (value: unknown): string | null => (typeof value === 'string' ? value : null)

/**
 * Anything but a list reads as empty, and entries that aren't mappings are skipped, so one bad
 * entry doesn't cost the others.
 */
const mappingsIn = (value: unknown): Mapping[] =>
  Array.isArray(value) ? value.filter(isMapping) : []

/** What one kind of file gives the index. `record` is its YAML mapping. */
type Rows = (context: IndexContext, record: Mapping) => void

/** For records that count only with an id. */
const withId =
  (rows: (context: IndexContext, record: Mapping & { id: string }, folder: string) => void): Rows =>
  (context, record) => {
    // A missing, empty or non-text id leaves the whole file out. The folder passed on is the one
    // that holds the file.
    if (typeof record.id === 'string' && record.id) {
      rows(context, record as Mapping & { id: string }, dirname(context.path))
    }
  }

/**
 * An Analysis is named after its folder, and its results are indexed from the same file.
 */
const analysis = withId(({ entity, row }, { id, outputs }, folder) => {
  // An id of spaces gets past withId, so it is stopped here, before any result can refer to it.
  if (!id.trim()) return
  const name = basename(folder)
  entity(id, 'research.analysis', name)
  row('analyses', { id, name, folder })
  for (const output of mappingsIn(outputs)) {
    const result = writtenText(output.id)
    if (!result) continue
    // A kind other than 'chart' or 'value', or none at all, is indexed as 'table'.
    const kind = output.kind === 'chart' || output.kind === 'value' ? output.kind : 'table'
    const title = writtenText(output.title) ?? result
    entity(result, 'research.quant-result', title)
    // The result carries the Analysis's id and folder, so it can be traced back without opening
    // the file.
    row('quant_results', { id: result, analysis: id, kind, title, folder })
  }
})

const dataset = withId(({ entity, row }, { id, name }, folder) => {
  entity(id, 'research.dataset', textOrNull(name))
  row('datasets', { id, name: textOrNull(name), folder })
})

/**
 * Variables are only named, without a table row. The label is the name, or else the question.
 */
const schema: Rows = ({ entity }, { variables }) => {
  for (const { id, name, question } of mappingsIn(variables))
    if (typeof id === 'string') {
      entity(id, 'research.variable', textOrNull(name) ?? textOrNull(question))
    }
}

const source = withId(({ entity, row }, { id, title, kind }, folder) => {
  entity(id, 'research.source', textOrNull(title))
  row('sources', { id, title: textOrNull(title), kind: documentKindOf(kind), folder })
})

const session = withId(({ entity, row }, record, folder) => {
  // Attributes are stored as JSON text. Null means that the file has no such key, which stays
  // distinct from a key that is there but holds nothing.
  const { id, name, kind, attributes } = record
  entity(id, 'research.session', textOrNull(name))
  row('sessions', {
    id,
    name: textOrNull(name),
    attributes: 'attributes' in record ? JSON.stringify(attributesOf(attributes)) : null,
    kind: kind === 'stakeholder' ? 'stakeholder' : 'session',
    folder,
  })
})

/**
 * Only a literal true archives a Study: the text 'true' is stored as 0.
 */
const study = withId(({ entity, row }, { id, name, archived }, folder) => {
  entity(id, 'research.study', textOrNull(name))
  row('studies', { id, name: textOrNull(name), archived: archived === true ? 1 : 0, folder })
})

/**
 * Serves the shared codebook and those of Studies. The file column tells which one a code came
 * from.
 */
const codebook: Rows = ({ path, entity, row }, record) => {
  for (const { id, name, colour, parent } of parseCodeEntries(record)) {
    entity(id, 'research.code', textOrNull(name))
    row('codes', {
      id,
      name: textOrNull(name),
      colour: textOrNull(colour),
      parent: textOrNull(parent),
      dimension: null,
      file: path,
    })
  }
  // Dimensions count in the shared codebook alone, so a Study's codebook ends here.
  if (path !== CODEBOOK_FILE) return
  for (const { id, name, select, values } of parseDimensionEntries(record)) {
    entity(id, 'research.dimension', textOrNull(name))
    // Anything but 'one' allows several values.
    const select_mode = select === 'one' ? 'one' : 'many'
    row('dimensions', { id, name: textOrNull(name), select_mode, file: path })
    for (const value of values) {
      // A value is a code as well, labelled with its dimension: 'Happy' in 'Mood' reads 'Mood:
      // Happy'. Without a dimension name its id comes first, and a value without a name has no
      // label.
      const valueName = textOrNull(value.name)
      const label = valueName === null ? null : `${textOrNull(name) ?? id}: ${valueName}`
      entity(value.id, 'research.code', label)
      row('codes', {
        id: value.id,
        name: valueName,
        colour: textOrNull(value.colour),
        parent: null,
        dimension: id,
        file: path,
      })
    }
  }
}

/**
 * Pairs a path form with the function for that file. The first fit wins, so order matters if two
 * forms can fit one path.
 */
const FILES: readonly (readonly [form: RegExp, rows: Rows])[] = [
  [pathForm('studies/*/analyses/*/analysis.yaml'), analysis],
  [pathForm('studies/*/surveys/*/dataset.yaml'), dataset],
  [pathForm('studies/*/surveys/*/schema.yaml'), schema],
  [pathForm('studies/*/sources/*/source.yaml'), source],
  [pathForm('studies/*/sessions/*/session.yaml'), session],
  [pathForm(CODEBOOK_FILE), codebook],
  [pathForm('studies/*/codebook.yaml'), codebook],
  [pathForm('studies/*/study.yaml'), study],
]

/** Lets the app name any record by its id without reading the Workspace. */
export const researchIndexer: Indexer = {
  version: 10,
  tables: {
    sessions: 'id TEXT, name TEXT, attributes TEXT, kind TEXT, folder TEXT',
    sources: 'id TEXT, title TEXT, kind TEXT, folder TEXT',
    studies: 'id TEXT, name TEXT, archived INTEGER, folder TEXT',
    codes: 'id TEXT, name TEXT, colour TEXT, parent TEXT, dimension TEXT, file TEXT',
    dimensions: 'id TEXT, name TEXT, select_mode TEXT, file TEXT',
    datasets: 'id TEXT, name TEXT, folder TEXT',
    analyses: 'id TEXT, name TEXT, folder TEXT',
    quant_results: 'id TEXT, analysis TEXT, kind TEXT, title TEXT, folder TEXT',
  },
  // Tests the same list that index searches, so a path accepted here has a function to handle it.
  matches: (path) => FILES.some(([form]) => form.test(path)),
  index(context) {
    const record = asMapping(readYaml(context.text))
    if (record) FILES.find(([form]) => form.test(context.path))?.[1](context, record)
  },
}
