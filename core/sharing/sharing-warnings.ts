import type { SharingWarning } from './model/sharing'

export const ICLOUD_WARNING: SharingWarning = {
  id: 'icloud',
  text: "iCloud Drive isn't made for a team: it may keep recordings only in iCloud to free space, so they download before they play, and each teammate needs the folder shared with them there. OneDrive, Google Drive or Dropbox suit a team better.",
}

export const GIT_WARNING: SharingWarning = {
  id: 'git',
  text: "This Workspace is in a git repository inside a drive folder. The drive syncs git's own files from every Mac at once, which can break the repository: share the Workspace through the drive or through git, not both.",
}
