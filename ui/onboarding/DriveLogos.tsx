/*
 * Shows a row of drive services, each name with its small mark. The names in `WORKS_WITH` are at
 * once the text, the React key and the key into `MARKS`, so a spelling must agree in both places.
 */
import './drive-logos.css'

const WORKS_WITH = ['OneDrive', 'Google Drive', 'Dropbox', 'GitHub']

const cloud = (
  <path
    fill="#0f6cbd"
    d="M6.2 5.1a4.4 4.4 0 0 1 7.9 1.7A3.2 3.2 0 0 1 12.9 13H4.3a3.8 3.8 0 0 1-.5-7.6 4 4 0 0 1 2.4-.3Z"
  />
)
/**
 * Later paths are painted over earlier ones where they meet.
 */
const triangle = (
  <>
    <path fill="#0f9d58" d="M5.4 1.6h5.2L5.3 10.8 2.7 15 0 10.4Z" />
    <path fill="#f4b400" d="M5.4 1.6h5.2L16 10.4h-5.3Z" />
    <path fill="#4285f4" d="M5.3 10.4H16L13.3 15H2.7Z" />
  </>
)
const boxes = (
  <path
    fill="#0061ff"
    d="m4 1.5 4 2.6-4 2.5-4-2.5Zm8 0 4 2.6-4 2.5-4-2.5ZM0 9.2l4-2.6 4 2.6-4 2.5Zm12-2.6 4 2.6-4 2.5-4-2.5Zm-8 6L8 10l4 2.6-4 2.5Z"
  />
)
/**
 * Takes the colour of the text around it, unlike the others, so it follows the theme.
 */
const cat = (
  <path
    fill="currentColor"
    d="M8 0a8 8 0 0 0-2.5 15.6c.4.1.5-.2.5-.4v-1.5c-2 .4-2.5-.5-2.7-1-.1-.2-.5-.9-.8-1.1-.3-.2-.7-.5 0-.5.6 0 1 .6 1.2.8.7 1.2 1.9.9 2.4.7 0-.5.2-.9.5-1.1-1.8-.2-3.7-.9-3.7-4 0-.8.3-1.5.8-2.1 0-.2-.3-1 .1-2.1 0 0 .7-.2 2.2.8a7.4 7.4 0 0 1 4 0c1.5-1 2.2-.8 2.2-.8.4 1.1.2 1.9.1 2.1.5.6.8 1.3.8 2.1 0 3.1-1.9 3.8-3.7 4 .3.3.6.8.6 1.5v2.2c0 .2.1.5.5.4A8 8 0 0 0 8 0Z"
  />
)
/**
 * Dropbox has no entry and gets `boxes` as the fallback; so would any service added without a
 * mark.
 */
const MARKS: Partial<Record<string, React.ReactNode>> = {
  GitHub: cat,
  OneDrive: cloud,
  'Google Drive': triangle,
}

/** A service's own small mark. */
const DriveMark = ({ service }: { service: string }) => (
  <svg className="qm-drive-mark" viewBox="0 0 16 16" height="12" aria-hidden="true">
    {MARKS[service] ?? boxes}
  </svg>
)

/** The services that a team's Workspace can live in. */
export const DriveLogos = () => (
  <span className="qm-drive-logos">
    <span>Works with</span>
    {WORKS_WITH.map((service) => (
      <span key={service} title={service}>
        <DriveMark service={service} />
        {service}
      </span>
    ))}
  </span>
)
