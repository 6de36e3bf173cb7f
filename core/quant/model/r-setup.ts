export interface RPackage {
  name: string
  /** What the app needs it for; null for what a script needs. */
  why: string | null
  /** Null when it isn't installed. */
  version: string | null
}

/** Whether the researcher's R is ready for Analyses. */
export interface RSetup {
  /** Its path; null without R. */
  rscript: string | null
  version: string | null
  /** The folder of the researcher's own R packages. */
  library: string | null
  packages: RPackage[]
  /** Every package asked about is installed. */
  ready: boolean
  /** Why R couldn't be asked. */
  problem: string | null
}

export interface RSetupCommands {
  /** `packages` are asked about beside those that the app itself needs. */
  rSetup(packages?: string[]): RSetup
  /** Into the researcher's own library. */
  installRPackages(packages: string[]): RSetup
}
