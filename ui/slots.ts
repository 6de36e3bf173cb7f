import { useImportDialogs } from './imports/use-import-dialogs'
import { Onboarding } from './onboarding/Onboarding'
import { RSetupSection } from './quant/r-setup/RSetupPanel'
import { SharingBar } from './sharing/chip/SharingBar'
import { SharingChip } from './sharing/chip/SharingChip'
import { ConflictBar } from './sharing/conflicts/ConflictBar'
import { ConflictDialog } from './sharing/conflicts/ConflictDialog'
import { GitMergeBar } from './sharing/conflicts/GitMergeBar'
import { GitMergeDialog } from './sharing/conflicts/GitMergeDialog'
import { JoinDialog } from './sharing/JoinDialog'
import { NamesBar } from './sharing/names/NamesBar'
import { ShareDialog } from './sharing/ShareDialog'
import { TeamGuide } from './sharing/TeamGuide'
import type { Slots } from './shell/slots'
import { SkillsPane } from './study/skills/SkillsPane'

/** The dialogs and bars of other areas that the window opens. */
export const slots: Slots = {
  ConflictBar,
  ConflictDialog,
  GitMergeBar,
  GitMergeDialog,
  NamesBar,
  JoinDialog,
  Onboarding,
  RSetup: RSetupSection,
  ShareDialog,
  SharingBar,
  SharingChip,
  SkillsPane,
  TeamGuide,
  useImportDialogs,
}
