/*
 * Tells whether R and its packages are there, and offers to install the missing ones after a
 * confirmation. RSetupPanel only draws the setup it is given and asks for a new one through
 * onCheck; RSetupSection feeds it the shared answer, MissingPackages an answer about the packages
 * of one run. After an install the shared answer is renewed first, then the panel's own, so both
 * kinds of panel catch up.
 */
import { useState } from 'react'
import { errorText, isKind } from '../../../core/base/errors'
import { R_PROJECT } from '../../../core/quant/model/r-project'
import type { RSetup } from '../../../core/quant/model/r-setup'
import { quillmoor } from '../../bridge/quillmoor'
import { ActionPanel } from '../../kit/ActionPanel'
import { Button } from '../../kit/Button'
import { ErrorLine } from '../../kit/fields'
import { StateDot } from '../../kit/states'
import { takeFocus } from '../../kit/take-focus'
import './r-setup.css'
import { recheck, usePackages, useRSetup } from './use-r-setup'

interface RSetupPanelProps {
  setup: RSetup | null
  /** Asks R again. */
  onCheck(): Promise<void>
  /** Says nothing while all is well. */
  quiet?: boolean
}

/** Whether Analyses can run here, and the way to make it so. */
export function RSetupPanel({ setup, onCheck, quiet = false }: RSetupPanelProps) {
  // All three states come before the early returns below, because React needs the same hooks in
  // the same order at each render.
  const [confirming, setConfirming] = useState(false)
  const [installing, setInstalling] = useState(false)
  const [failure, setFailure] = useState<string | null>(null)
  // Null means that no answer is there, either because R is still being asked or because asking
  // failed. A quiet panel stays away until it knows more.
  if (!setup) return quiet ? null : <p className="qm-quiet-text">Looking for R…</p>
  if (quiet && setup.ready) return null

  const { rscript, version, library, packages, ready, problem } = setup
  // A null version marks a package as not installed. These names fill the question and are also
  // exactly what the install command gets.
  const missing = packages.filter((each) => each.version === null).map(({ name }) => name)
  // Closes the question before the work starts, so the Install button can't be pressed twice, and
  // clears the failure of an earlier try.
  const install = async () => {
    setConfirming(false)
    setInstalling(true)
    setFailure(null)
    try {
      await quillmoor.run('research', 'installRPackages', missing)
    } catch (error) {
      // Somebody who cancels knows it already, so that isn't shown as a failure. The steps below
      // run in either case, since some packages may have been installed before it stopped.
      if (!isKind(error, 'cancelled')) setFailure(errorText(error))
    }
    setInstalling(false)
    // Whoever asked for it here, the other panels want to know.
    await recheck().catch(() => undefined)
    // Runs even if the shared check failed, as that error is swallowed above.
    await onCheck()
  }
  // With version 4.4.1 this reads "R 4.4.1"; without a version it is just "R", with no space left
  // at the end.
  const found = ['R', version].filter(Boolean).join(' ')
  return (
    <section className="qm-r-setup" aria-label="R">
      <h3>{!rscript ? "R isn't installed" : ready ? `${found} is ready` : `${found} found`}</h3>
      <p className="qm-quiet-text">
        {rscript ? (
          <>
            Quantitative Analyses run with <code>{rscript}</code>.
          </>
        ) : (
          `Quantitative Analyses run with your own R. Install it from ${new URL(R_PROJECT).host} (free), then check again. If R is installed somewhere unusual, start Quillmoor with QUILLMOOR_RSCRIPT set to its Rscript.`
        )}
      </p>
      {rscript && problem && <p className="qm-field-error">{problem}</p>}
      {rscript && !problem && (
        <ul>
          {packages.map((each) => (
            <li key={each.name}>
              <StateDot state={each.version ? 'ok' : 'off'} /> <code>{each.name}</code>{' '}
              <span className="qm-quiet-text">
                {each.version ?? 'not installed'}
                {each.why && ` · for ${each.why}`}
              </span>
            </li>
          ))}
        </ul>
      )}
      <ErrorLine>{failure}</ErrorLine>
      {confirming && (
        <ActionPanel confirm="Install" onConfirm={install} onCancel={() => setConfirming(false)}>
          {/* The button that was pressed is gone. */}
          <p ref={takeFocus} tabIndex={-1}>
            {`Install ${missing.join(', ')} into your R library${library ? ` (${library})` : ''}? R downloads ${missing.length === 1 ? 'it' : 'them'} from CRAN, which can take a few minutes. Nothing else changes.`}
          </p>
        </ActionPanel>
      )}
      <footer>
        {rscript && !problem && missing.length > 0 && !confirming && (
          <Button kind="primary" small disabled={installing} onClick={() => setConfirming(true)}>
            {installing ? 'Installing…' : 'Install packages…'}
          </Button>
        )}
        <Button small disabled={installing} onClick={onCheck}>
          Check setup
        </Button>
      </footer>
    </section>
  )
}

/** In Settings, where it always shows. */
export function RSetupSection() {
  const { setup, check } = useRSetup()
  return <RSetupPanel setup={setup} onCheck={check} />
}

/** Packages that a run needed and didn't find; gone once they are there. */
export function MissingPackages({
  packages,
  onInstalled,
}: {
  packages: readonly string[]
  onInstalled?(): void
}) {
  const { setup, check } = usePackages(packages)
  // Narrows the answer to the packages asked for. If packages is ['survey'] and the answer also
  // lists others, only survey is shown and offered for install.
  const named = setup?.packages.filter(({ name }) => packages.includes(name)) ?? []
  // Nothing is drawn without an answer or without R. An empty list draws nothing either, since
  // every is true for it.
  if (!setup?.rscript || named.every(({ version }) => version !== null)) return null
  // Sets ready to false because a quiet panel hides itself when the setup is ready, and this
  // answer could say so while a named package is still missing.
  return (
    <RSetupPanel
      quiet
      setup={{ ...setup, packages: named, ready: false }}
      onCheck={async () => {
        await check()
        onInstalled?.()
      }}
    />
  )
}
