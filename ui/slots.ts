import { SharingBar } from './onboarding/chip/SharingBar'
import { SharingChip } from './onboarding/chip/SharingChip'
import { ConflictBar, ConflictDialog } from './onboarding/conflicts/ConflictDialog'
import { GitMergeBar, GitMergeDialog } from './onboarding/conflicts/GitMergeDialog'
import { AddSourceDialog } from './onboarding/import/AddSourceDialog'
import { DatasetImportDialog } from './onboarding/import/dataset/DatasetImportDialog'
import { DropImportDialog } from './onboarding/import/dropped/DropImportDialog'
import { ImportSessionDialog } from './onboarding/import/ImportSessionDialog'
import { Onboarding } from './onboarding/Onboarding'
import { JoinDialog } from './onboarding/sharing/JoinDialog'
import { ShareDialog } from './onboarding/sharing/ShareDialog'
import { TeamGuide } from './onboarding/sharing/TeamGuide'
import { RSetupSection } from './quant/r-setup/RSetupPanel'
import type { Slots } from './shell/slots'
import { SkillsPane } from './study/skills/SkillsPane'

/** The dialogs and bars of other areas that the window opens, as far as they are built. */
export const slots: Partial<Slots> = {
  AddSourceDialog,
  ConflictBar,
  ConflictDialog,
  DatasetImportDialog,
  DropImportDialog,
  GitMergeBar,
  GitMergeDialog,
  ImportSessionDialog,
  JoinDialog,
  Onboarding,
  RSetup: RSetupSection,
  ShareDialog,
  SharingBar,
  SharingChip,
  SkillsPane,
  TeamGuide,
}
