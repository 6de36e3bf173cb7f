/**
 * SHA-256 digests of the skill texts of earlier releases. A Workspace's copy
 * with one of them was never edited, so the app may replace it: whoever changes
 * a released text adds the digest of the old one here.
 */
export const EARLIER_VERSIONS: Record<string, string[]> = {}
