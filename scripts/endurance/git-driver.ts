// What git runs for each text file that both sides changed, without the rest of the tool.
import { runMergeDriver } from '../../core/sharing/git/merge-driver'

const [base, ours, theirs, file] = process.argv.slice(2) as [string, string, string, string]
process.exitCode = await runMergeDriver(base, ours, theirs, file)
