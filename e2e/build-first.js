/** The window shows what is built, so that is brought up to date before its tests. */
export { build as setup } from '../scripts/build.js'
