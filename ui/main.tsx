import { createRoot } from 'react-dom/client'
import './fonts.css'
import './tokens.css'
import './base.css'
import { quillmoor } from './bridge/quillmoor'
import { Desktop, MenuBar, startDesktop } from './desktop'
import { FirstPage } from './FirstPage'

Object.assign(globalThis, { quillmoor })
startDesktop()
createRoot(document.getElementById('root') as HTMLElement).render(
  <>
    <MenuBar />
    <FirstPage />
    <Desktop />
  </>,
)
