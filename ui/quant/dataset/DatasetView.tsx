/*
 * Loads the page of one dataset and lists its variables as cards, under its facts and any mismatch
 * between data and schema. The search filters the loaded variables here and asks for nothing new.
 * Hooks run before the returns for an error or for data still to come, because React needs the
 * same hooks on every render.
 */
import { useState } from 'react'
import { plural, searchKey } from '../../../core/base/text'
import type { DatasetPage } from '../../../core/quant/model/dataset-page'
import { ActionBar } from '../../kit/ActionBar'
import { AgentGlyph } from '../../kit/AgentGlyph'
import { Button } from '../../kit/Button'
import { ErrorPanel } from '../../kit/states'
import { useSaidFigures } from '../../kit/use-said-figures'
import { useWorkspaceData } from '../../kit/use-workspace-data'
import { ViewPage } from '../../kit/ViewPage'
import type { ViewProps } from '../../kit/view'
import { when } from '../../kit/when'
import './dataset.css'
import { VariableCard } from './VariableCard'

/** More than these are searched rather than looked through. */
const FEW_VARIABLES = 8

/** What a survey asked, and a small picture of the answers. */
export function DatasetView(props: ViewProps) {
  const { target, visible, onCommand } = props
  // Loads again for a change to any directory, to a file inside this dataset, or to a study.yaml,
  // whose Study is named in the caption. The slash after the target matters: for `surveys/prices`
  // a file in `surveys/prices-2` doesn't count.
  const { data, error } = useWorkspaceData(
    (quillmoor) => quillmoor.run('research', 'datasetPage', target),
    [target],
    {
      visible,
      // Thousands of answers aren't counted again for whatever happens elsewhere.
      when: (changes) =>
        changes.some(
          ({ path, nodeKind }) =>
            nodeKind === 'dir' || path.startsWith(`${target}/`) || path.endsWith('/study.yaml'),
        ),
    },
  )
  const [search, setSearch] = useState('')
  // The search and the variables both pass through searchKey, so they are compared in the same
  // form.
  const wanted = searchKey(search.trim())
  // Empty until the data is there. A blank search matches every variable, and a name is searched
  // along with the question.
  const shown = (data?.variables ?? []).filter((variable) =>
    searchKey(`${variable.question} ${variable.name ?? ''}`).includes(wanted),
  )
  useSaidFigures(wanted, plural(shown.length, 'variable'))
  // Comes before the check for data, so an error is shown even if there is data.
  if (error)
    return (
      <ViewPage visible={visible}>
        <ErrorPanel title="Can't show this Dataset" message={error} />
      </ViewPage>
    )
  if (!data) return <ViewPage visible={visible} />

  // `variables` stays the full list beside the filtered `shown`. Cards take their number from it,
  // so the seventh variable is still 7 when the search leaves it alone, and the width for the
  // digits doesn't change either: 120 variables make 3 digits.
  const { dataset, variables, problems } = data
  const { name, folder, study, respondents } = dataset
  return (
    <ViewPage
      visible={visible}
      bar={
        <ActionBar file={`${folder}/schema.yaml`} {...props}>
          <Button
            small
            title={`Have the agent analyse ${name}: the prompt is typed into its input for you to finish`}
            onClick={() => onCommand('dataset.analyse', folder)}
          >
            <AgentGlyph /> Analyse…
          </Button>
        </ActionBar>
      }
      caption={`${study.name} · Dataset`}
      title={name}
      facts={factsOf(data)}
    >
      {variables.length > FEW_VARIABLES && (
        <input
          type="search"
          className="qm-field qm-find-variable"
          aria-label="Find a variable"
          placeholder="Find a variable"
          value={search}
          onChange={({ target }) => setSearch(target.value)}
        />
      )}
      {problems.length > 0 && (
        <section className="qm-dataset-problems">
          <h2>
            {problems.length === 1
              ? 'data.csv and schema.yaml don’t match'
              : `${problems.length} places where data.csv and schema.yaml don’t match`}
          </h2>
          <ul>
            {problems.map((problem) => (
              <li key={problem}>{problem}</li>
            ))}
          </ul>
        </section>
      )}
      {shown.length === 0 ? (
        <p className="qm-quiet-text">{wanted ? 'No variable matches' : 'No variables'}</p>
      ) : (
        <ol
          className="qm-variables"
          style={{ '--qm-digits': String(variables.length).length } as object}
        >
          {shown.map((variable) => (
            <VariableCard
              key={variable.id}
              variable={variable}
              number={variables.indexOf(variable) + 1}
              respondents={respondents}
            />
          ))}
        </ol>
      )}
    </ViewPage>
  )
}

/**
 * Joins the facts under the title and drops those that are absent. Private variables are counted
 * apart: 12 variables of which 2 are private read as “10 variables” and “2 kept private”.
 */
function factsOf({ dataset, variables }: DatasetPage): string {
  const { respondents, original, imported } = dataset
  const personal = variables.filter((variable) => variable.private).length
  return [
    plural(respondents, 'respondent'),
    plural(variables.length - personal, 'variable'),
    personal > 0 ? `${personal} kept private` : 'No personal data',
    original && `from ${original}`,
    imported && `imported ${when(imported)}`,
  ]
    .filter(Boolean)
    .join(' · ')
}
