/*
 * Starts the interface: listeners for the whole window are installed first, then React mounts the
 * main window and the desktop's part side by side. The order of the calls matters for presses.
 */
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import './fonts.css'
import './tokens.css'
import './base.css'
import { quillmoor } from './bridge/quillmoor'
import { Desktop, MenuBar, startDesktop } from './desktop'
import { listenForCaret } from './kit/caret'
import { listenForLostFocus } from './kit/lasting-focus'
import { listenForUndo } from './kit/own-undo'
import { startSaying } from './kit/say'
import { listenForSecondEnter } from './kit/second-enter'
import { listenForSecondPress } from './kit/second-press'
import { MainWindow } from './shell/MainWindow'
import { slots } from './slots'
import { views } from './views'

Object.assign(globalThis, { quillmoor })
// It comes before all that listens to presses.
listenForSecondPress()
listenForSecondEnter()
startDesktop()
listenForLostFocus()
listenForUndo()
listenForCaret()
startSaying()
// The page must have an element `root`, or this throws. In development StrictMode runs effects
// twice, so each needs a proper clean-up.
createRoot(document.getElementById('root') as HTMLElement).render(
  <StrictMode>
    <MainWindow views={views} slots={slots} menuBar={<MenuBar />} />
    <Desktop />
  </StrictMode>,
)
