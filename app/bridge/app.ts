/*
 * Answers the page's requests about the app itself: first run, identity, links and the tools
 * around it. Most are passed straight on to the state, the platform or an installer.
 */
import { R_PROJECT } from '../../core/quant/model/r-project'
import { findRscript } from '../../core/quant/r/rscript'
import { accountName, readMe, writeMe } from '../../core/sharing/identity'
import type { App } from '../app'
import { installCliResult, installedSystemWide } from '../cli-launcher'
import { installGitToolsAndWait } from '../git/install-git-tools'
import type { Me } from './channels'
import type { Handlers } from './handler'

/** Pages that the app may open outside, by the key that the page sends. */
const LINKS: Record<string, string> = {
  cran: R_PROJECT,
  'github-new': 'https://github.com/new',
}

export const appHandlers: Handlers<'app'> = {
  'app:firstRun': ({ app }) => app.state.firstRun(),
  'app:finishOnboarding': ({ app }, start) => app.state.finishOnboarding(start),
  'app:takeStart': ({ app }) => app.state.takeStart(),
  'app:version': ({ app }) => app.platform.life.version,
  'app:findR': () => findRscript(),
  'app:privateStorePath': ({ app }) => app.privateStore,
  'app:me': ({ app }) => me(app),
  async 'app:setMe'({ app }, given) {
    const saved = await writeMe(app.dataFolder, given)
    // Not awaited, and a failure is dropped: the identity is saved by now, whatever comes of this.
    app.workspace?.touchPresence().catch(() => undefined)
    return { ...saved, set: true }
  },
  'app:setFullScreen': ({ app }, on) => app.window?.setFullScreen(on) ?? false,
  async 'app:cli'({ app }) {
    const launcher = await app.cliLauncher
    // Without a launcher the answer is false, and the system isn't asked.
    return { installed: launcher !== null && (await installedSystemWide(launcher)) }
  },
  'app:installCli': ({ app }) => installCliResult(app),
  'app:installGitTools': ({ app }) => installGitToolsAndWait(app),
  'app:hasGit': async ({ app }) => (await app.findGit()) !== null,
  'app:openLink'({ app }, key) {
    // Own keys only: a plain lookup of `constructor` would find what every object inherits.
    const link = Object.hasOwn(LINKS, key) ? LINKS[key] : undefined
    if (link) app.platform.openLink(link)
  },
}

/**
 * Without a saved name it gives the account's, with `set` false so that the page can tell it from
 * one the researcher entered.
 */
async function me(app: App): Promise<Me> {
  const { name, email } = await readMe(app.dataFolder)
  return name ? { name, email, set: true } : { name: await accountName(), email, set: false }
}
