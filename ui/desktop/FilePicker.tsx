/*
 * Lets the researcher walk through folders and answers with absolute paths, or with null when the
 * dialog is cancelled. `go` loads a folder through `query` and sets the listing, path field and
 * selection together. The button, Enter in the name field and opening a file all end in `accept`,
 * which decides by the picker's purpose. When saving, a target that exists already is first asked
 * about in a box on top.
 */
import { useCallback, useEffect, useState } from 'react'
import type {
  FolderEntry,
  FolderListing,
  Picker,
  PickerPlace,
} from '../../app/bridge/channels/desktop'
import { errorText } from '../../core/base/errors'
import { basename, dirname as folderOf } from '../../core/base/text'
import { Button, IconButton } from '../kit/Button'
import { Dialog, DialogButtons } from '../kit/Dialog'
import { Labelled, Select } from '../kit/fields'
import { FileList } from './FileList'
import { query } from './link'
import { MessageBox } from './MessageBox'
import { joined, nameWithEnding, shownEntries } from './picker-rules'
import './picker.css'

interface FilePickerProps {
  picker: Picker
  places: PickerPlace[]
  /**
   * Null is a cancel; an array holds at least one path.
   */
  onAnswer(paths: string[] | null): void
}

/** Absolute paths here: the top is a folder too. */
const dirname = (path: string): string => folderOf(path) || '/'

const BUTTONS = { files: 'Open', folder: 'Open', save: 'Save' }

/** Picks files, a folder, or a place to save in. */
export function FilePicker({ picker, places, onAnswer }: FilePickerProps) {
  const { for: purpose, title, message, filters = [], many = false, newFolder = false } = picker
  const saving = purpose === 'save'
  // The first place doubles as the folder to fall back on.
  const home = places[0]?.path ?? '/'
  const [folder, setFolder] = useState<FolderListing | null>(null)
  // Kept apart from `folder`, so that a half-typed path moves nothing until Enter.
  const [typedPath, setTypedPath] = useState('')
  const [selected, setSelected] = useState<string[]>([])
  // When saving, `start` names a file: "/notes/plan.md" gives the name "plan.md" here and the
  // folder "/notes" in the first effect.
  const [name, setName] = useState(saving ? basename(picker.start ?? '') : '')
  const [filterIndex, setFilterIndex] = useState(0)
  const [problem, setProblem] = useState<string | null>(null)
  const [question, setQuestion] = useState<'new folder' | { replace: string } | null>(null)
  // Remembers an accept that came before any folder was listed; an effect below carries it out.
  const [acceptedEarly, setAcceptedEarly] = useState(false)
  const filter = filters[filterIndex]
  const entries = shownEntries(folder?.entries ?? [], filter, purpose === 'folder')

  // Tells by its result whether the folder could be listed and doesn't throw. After a failure the
  // old folder, selection and typed path stay, with the problem shown above them.
  const go = useCallback(async (path: string, select: string[] = []) => {
    try {
      const listing = await query('list', path)
      setFolder(listing)
      setTypedPath(listing.path)
      setSelected(select)
      setProblem(null)
      return true
    } catch (failure) {
      setProblem(errorText(failure))
      return false
    }
  }, [])

  // biome-ignore lint/correctness/useExhaustiveDependencies: the place to begin in counts once
  useEffect(() => {
    const start = saving && picker.start ? dirname(picker.start) : picker.start
    // Tries the start, then home. When neither can be listed, an early accept is dropped;
    // otherwise it would go off later, in whatever folder the researcher reached by hand.
    void go(start ?? home)
      .then((found) => found || go(home))
      .then((found) => found || setAcceptedEarly(false))
  }, [])

  const up = () => {
    // Going up from "/notes/2024" selects "2024" in "/notes", so the way back is one Return.
    if (folder?.parent) void go(folder.parent, [basename(folder.path)])
  }
  const inside = (entry: string) => joined(folder?.path ?? '/', entry)

  // A file being opened only lends its name when saving. Otherwise `accept` goes by the whole
  // selection and not by `entry`, so Return on several selected files answers with all of them.
  const openEntry = (entry: FolderEntry) => {
    if (entry.folder) void go(inside(entry.name))
    else if (saving) setName(entry.name)
    else void accept()
  }

  const openTyped = async () => {
    const path = inside(typedPath.trim())
    // Anything but a file is handed to `go`, so a path that can't be listed ends as a shown
    // problem.
    if ((await query('look', path)) !== 'file') return void go(path)
    // Only a picker for files can answer with a typed file. The others go to the folder that holds
    // it and select it there; the name field stays as it was.
    if (purpose === 'files') onAnswer([path])
    else void go(dirname(path), [basename(path)])
  }

  const accept = async () => {
    // Enter can come before the first folder is known, which is where the file goes.
    if (!folder) return setAcceptedEarly(true)
    if (saving) {
      // The ending is settled before the look, so the check is made on the very path that gets
      // answered.
      const target = inside(nameWithEnding(name, filter))
      const there = await query('look', target)
      // A file can't take a folder's name: the researcher meant to go there.
      if (there === 'folder' && filter) return void go(target)
      // Without a filter a folder of that name gets here too, and the box then asks whether to use
      // it, not whether to replace it.
      if (there) return setQuestion({ replace: target })
      return onAnswer([target])
    }
    // Taken from the shown entries: a name hidden by a change of filter isn't answered, and paths
    // come in the list's order, not in the order of picking.
    const chosen = entries.filter((entry) => selected.includes(entry.name))
    const [first] = chosen
    // With "/notes" open, a selected "2024" answers "/notes/2024"; with nothing selected the
    // answer is "/notes" itself.
    if (purpose === 'folder') return onAnswer([first ? inside(first.name) : (folder?.path ?? home)])
    // A stretch of entries may have folders in it.
    const files = chosen.filter((entry) => !entry.folder)
    // Files win over folders in a mixed selection. With folders alone the first one is opened, and
    // the picker stays.
    if (files.length > 0) onAnswer(files.map((entry) => inside(entry.name)))
    else if (first) void go(inside(first.name))
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, as soon as the folder is known
  useEffect(() => {
    // Runs again when the first listing arrives, by which time `accept` sees that folder.
    if (!acceptedEarly || !folder) return
    // Cleared first, so that the next change of folder doesn't accept once more.
    setAcceptedEarly(false)
    void accept()
  }, [acceptedEarly, folder])

  return (
    <Dialog label={title} heading={title} wide className="qm-picker" onClose={() => onAnswer(null)}>
      {message && <p>{message}</p>}
      {saving && (
        <Labelled label={picker.nameLabel ?? 'Name:'}>
          <input
            className="qm-field"
            data-autofocus
            value={name}
            onFocus={(event) => event.target.select()}
            onChange={(event) => setName(event.target.value)}
            onKeyDown={(event) => {
              // An Enter that ends the composing of a character, as in Japanese input, mustn't
              // accept the dialog.
              if (event.key === 'Enter' && !event.nativeEvent.isComposing) void accept()
            }}
          />
        </Labelled>
      )}
      <div className="qm-picker-path">
        <IconButton
          icon="chevron-left"
          label="Up to the folder above"
          disabled={!folder?.parent}
          onClick={up}
        />
        <input
          className="qm-field"
          aria-label="Folder"
          spellCheck={false}
          value={typedPath}
          onChange={(event) => setTypedPath(event.target.value)}
          onKeyDown={(event) => {
            if (event.key === 'Enter' && !event.nativeEvent.isComposing) void openTyped()
          }}
        />
        {newFolder && (
          <Button icon="plus" onClick={() => setQuestion('new folder')}>
            New Folder
          </Button>
        )}
      </div>
      {problem && (
        <p role="alert" className="qm-field-error">
          {problem}
        </p>
      )}
      <div className="qm-picker-files">
        <nav aria-label="Places">
          {places.map((place) => (
            <Button
              key={place.path}
              kind="quiet"
              aria-current={place.path === folder?.path || undefined}
              onClick={() => void go(place.path)}
            >
              {place.name}
            </Button>
          ))}
        </nav>
        <FileList
          folder={folder?.path ?? ''}
          entries={entries}
          selected={selected}
          many={many}
          onSelect={(names) => {
            setSelected(names)
            // Only the entry picked last counts, and a folder leaves the typed name alone.
            const file = entries.find((entry) => entry.name === names.at(-1) && !entry.folder)
            if (saving && file) setName(file.name)
          }}
          onOpen={openEntry}
          onUp={up}
        />
      </div>
      <DialogButtons>
        {filters.length > 1 && (
          <span className="qm-apart">
            <Select
              aria-label="Kind of file"
              value={filterIndex}
              onChange={(event) => setFilterIndex(Number(event.target.value))}
            >
              {filters.map((one, index) => (
                <option key={one.name} value={index}>
                  {one.name}
                </option>
              ))}
            </Select>
          </span>
        )}
        <Button onClick={() => onAnswer(null)}>Cancel</Button>
        <Button
          kind="primary"
          disabled={saving ? !name.trim() : purpose === 'files' && !selected.length}
          onClick={() => void accept()}
        >
          {picker.button ?? BUTTONS[purpose]}
        </Button>
      </DialogButtons>
      {question === 'new folder' && (
        <NewFolder
          parent={folder?.path ?? home}
          onDone={(made) => {
            setQuestion(null)
            // The new folder becomes the open one; null, from a cancel, just closes the small
            // dialog.
            if (made) void go(made)
          }}
        />
      )}
      {question && question !== 'new folder' && (
        <MessageBox
          box={{
            kind: 'warning',
            message: `“${basename(question.replace)}” is there already. ${filter ? 'Replace it?' : 'Use it?'}`,
            buttons: [filter ? 'Replace' : 'Use', 'Cancel'],
            defaultButton: 1,
          }}
          onAnswer={(button) => {
            setQuestion(null)
            // Button 0 is Replace or Use. Any other answer leads back to the picker with the name
            // still in its field.
            if (button === 0) onAnswer([question.replace])
          }}
        />
      )}
    </Dialog>
  )
}

/**
 * Asks for a name and makes the folder in `parent`. `onDone` gets the path of what was made, or
 * null on a cancel.
 */
function NewFolder({ parent, onDone }: { parent: string; onDone(made: string | null): void }) {
  const [name, setName] = useState('')
  const [problem, setProblem] = useState<string | null>(null)
  const make = async () => {
    try {
      onDone(await query('makeFolder', parent, name.trim()))
    } catch (failure) {
      // The dialog stays open with the name as typed, so another can be tried.
      setProblem(errorText(failure))
    }
  }
  return (
    <Dialog label="New Folder" onClose={() => onDone(null)}>
      <Labelled label="Name" error={problem}>
        <input
          className="qm-field"
          data-autofocus
          value={name}
          onChange={(event) => setName(event.target.value)}
          onKeyDown={(event) => {
            // Needs a name that isn't blank, the same condition that enables the Create button.
            if (event.key === 'Enter' && !event.nativeEvent.isComposing && name.trim()) void make()
          }}
        />
      </Labelled>
      <DialogButtons>
        <Button onClick={() => onDone(null)}>Cancel</Button>
        <Button kind="primary" disabled={!name.trim()} onClick={() => void make()}>
          Create
        </Button>
      </DialogButtons>
    </Dialog>
  )
}
