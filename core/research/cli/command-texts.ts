import type { CliCommand } from '../../kernel/model/module'

/** What the `quillmoor` tool says of its research commands, in the order of its help. */
export const RESEARCH_COMMANDS = [
  {
    name: 'analysis',
    usage:
      'run <analysis folder> [--json]  |  <analysis folder> [--json]  |  describe <analysis folder> <qr- id> "<description>"',
    summary:
      "Run an Analysis (studies/<study>/analyses/<name>/analysis.R) with the researcher's R in a fresh session and Quillmoor's R helper (qm_data, qm_table, qm_chart, qm_value), saving its tables, charts and figures in outputs/ as Quant Results with stable qr- ids; a failed run keeps the previous outputs. Without `run`, it shows the outputs and whether they are out of date; `describe` records what an output shows, for the output as it is now.",
  },
  {
    name: 'query',
    usage:
      '[notes] [--by <tag|session|author|study>] [--study|--tag|--session|--author <value>] [--json]  |  findings [<f- id>] [--study <study>] [--question <rq- id>] [--split <attribute>] [--json]  |  uncited --study <study> [--json]',
    summary:
      "Count Notes, as the app does (filter and group by tag, session, author or study), read Study Findings' derived counts (split by a Session attribute, or only those answering a research question), or list the Notes no Finding cites.",
  },
  {
    name: 'next',
    usage: '[<path or id>]',
    summary:
      "Say a Study's next step, the one the app's Skills section marks Next: the Study in front (a path or ID inside it), else the newest one.",
  },
  { name: 'studies', usage: '[--json]', summary: 'List the Studies: id, name and folder.' },
  {
    name: 'questions',
    usage: '<study id or folder> [--json]',
    summary:
      "List a Study's research questions with their IDs, writing the IDs of new ones into the plan.",
  },
  {
    name: 'codes',
    usage: '[--json]',
    summary:
      'List the Codebook: shared codes, general tags, Study extensions and reserved task codes, with usage.',
  },
  {
    name: 'export',
    usage: '<study id or folder> [--format md|html]',
    summary:
      "A Study's synthesis for stakeholders: Key takeaway, Findings with counts and exceptions, quotes by Session ID and timestamp. Markdown by default.",
  },
  {
    name: 'report',
    usage: '<report folder or file> [--html | --out <file.pptx|file.docx>]',
    summary:
      'Check a Study report (studies/<study>/reports/<name>/report.md) as the app renders it: its form, how many slides or sections, the research questions it opens chapters for and those it leaves out, the highlight clips (quoted Notes tagged Clip), Quant Results and images it shows, and the citations, images and links it cannot show. --html prints the page; --out <file.pptx|file.docx> saves it as PowerPoint or Word, in its brand, with its clips cut into a “<name> clips” folder next to it.',
  },
  {
    name: 'insights',
    usage: '[--unlinked | --view <name>] [--json]',
    summary:
      'List the Workspace Insights: id, status, impact, statement and the derived evidence strength. --unlinked lists the Study Findings no Insight cites yet; --view prints a saved Insight board view (insights/views/<name>.yaml) column by column.',
  },
  {
    name: 'summary',
    usage: '<session id or folder> [--json]',
    summary:
      "A Session's summary: where it is, and the hash of the Session's Notes to record in its `notesHash`.",
  },
] as const satisfies readonly Omit<CliCommand, 'run'>[]
