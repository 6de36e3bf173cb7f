import './icon.css'

const files = import.meta.glob<string>('./art/*.svg', {
  eager: true,
  import: 'default',
  query: '?raw',
})

const byName = new Map(
  Object.entries(files).map(([path, svg]) => [path.replace(/^.*\/|\.svg$/g, ''), svg.trim()]),
)

/** Names also arrive as data: an Explorer row's icon, a Document kind's. */
export const isIconName = (name: string | undefined): name is string =>
  name !== undefined && byName.has(name)

/** Line artwork in the colour of the text around it; nothing for an unknown name. */
export function Icon({
  name,
  size = 16,
  className,
}: {
  name: string
  size?: number
  className?: string
}) {
  const svg = byName
    .get(name)
    ?.replace('width="24" height="24"', `width="${size}" height="${size}"`)
  return (
    <span
      aria-hidden="true"
      className={className ? `qm-icon ${className}` : 'qm-icon'}
      // biome-ignore lint/security/noDangerouslySetInnerHtml: our own artwork, bundled with the page
      dangerouslySetInnerHTML={{ __html: svg ?? '' }}
    />
  )
}
