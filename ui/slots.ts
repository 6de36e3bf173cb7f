import { AddSourceDialog } from './onboarding/import/AddSourceDialog'
import { DatasetImportDialog } from './onboarding/import/dataset/DatasetImportDialog'
import { DropImportDialog } from './onboarding/import/dropped/DropImportDialog'
import { ImportSessionDialog } from './onboarding/import/ImportSessionDialog'
import { Onboarding } from './onboarding/Onboarding'
import { RSetupSection } from './quant/r-setup/RSetupPanel'
import type { Slots } from './shell/slots'
import { SkillsPane } from './study/skills/SkillsPane'

/** The dialogs and bars of other areas that the window opens, as far as they are built. */
export const slots: Partial<Slots> = {
  AddSourceDialog,
  DatasetImportDialog,
  DropImportDialog,
  ImportSessionDialog,
  Onboarding,
  RSetup: RSetupSection,
  SkillsPane,
}
