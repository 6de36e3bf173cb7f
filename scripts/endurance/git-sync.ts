// One Sync in a program of its own, which can be ended at any point.
import { Repository } from '../../core/sharing/git/repository'
import { syncWorkspace } from '../../core/sharing/git/sync-workspace'

const [root, program, name] = process.argv.slice(2) as [string, string, string]
const repo = new Repository(program, root, { check: async () => undefined })
const author = { name, email: `${name.toLowerCase()}@example.com` }
const result = await syncWorkspace({ repo, author, privateValues: [] })
process.stdout.write(JSON.stringify(result))
