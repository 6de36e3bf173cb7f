/** Where records look up Documents and research questions. */
export {
  planDocPaths,
  planFile,
  readResearchQuestions,
} from '../../documents/plan/research-questions'
export { listSources, readSource } from '../../documents/sources/source-record'
