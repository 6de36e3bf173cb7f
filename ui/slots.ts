import { AddSourceDialog } from './imports/AddSourceDialog'
import { DatasetImportDialog } from './imports/dataset/DatasetImportDialog'
import { DropImportDialog } from './imports/dropped/DropImportDialog'
import { ImportSessionDialog } from './imports/ImportSessionDialog'
import { Onboarding } from './onboarding/Onboarding'
import { RSetupSection } from './quant/r-setup/RSetupPanel'
import { SharingBar } from './sharing/chip/SharingBar'
import { SharingChip } from './sharing/chip/SharingChip'
import { ConflictBar, ConflictDialog } from './sharing/conflicts/ConflictDialog'
import { GitMergeBar, GitMergeDialog } from './sharing/conflicts/GitMergeDialog'
import { JoinDialog } from './sharing/JoinDialog'
import { ShareDialog } from './sharing/ShareDialog'
import { TeamGuide } from './sharing/TeamGuide'
import type { Slots } from './shell/slots'
import { SkillsPane } from './study/skills/SkillsPane'

/** The dialogs and bars of other areas that the window opens. */
export const slots: Slots = {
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
