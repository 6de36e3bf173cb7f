import { createRoot } from 'react-dom/client'
import './fonts.css'
import './tokens.css'
import './base.css'
import { quillmoor } from './bridge/quillmoor'
import { FirstPage } from './FirstPage'

Object.assign(globalThis, { quillmoor })
createRoot(document.getElementById('root') as HTMLElement).render(<FirstPage />)
