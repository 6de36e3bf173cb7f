/**
 * Git looks after each commit, fetch and push whether a repository wants tidying: two starts of it for
 * folders that are gone in a moment.
 */
export function setup(): void {
  const before = Number(process.env.GIT_CONFIG_COUNT) || 0
  process.env.GIT_CONFIG_COUNT = `${before + 1}`
  process.env[`GIT_CONFIG_KEY_${before}`] = 'maintenance.auto'
  process.env[`GIT_CONFIG_VALUE_${before}`] = 'false'
}
