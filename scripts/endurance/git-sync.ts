// One Sync in a program of its own, which can be ended at any point.
import { syncWorkspace } from '../../core/sharing/git/sync-workspace'
import { repository } from '../../test/git'

const [root, program, name] = process.argv.slice(2) as [string, string, string]
const repo = repository(root, program)
const author = { name, email: `${name.toLowerCase()}@example.com` }
const result = await syncWorkspace({ repo, author, privateValues: [] })
process.stdout.write(JSON.stringify(result))
