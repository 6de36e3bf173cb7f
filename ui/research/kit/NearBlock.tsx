import { type ReactNode, useRef } from 'react'
import { useNear } from './use-near'

/**
 * Some of the cards in a list of thousands: they come into the page once they are near. Until then
 * `height` keeps their place, in pixels and roughly.
 */
export function NearBlock({
  needed = false,
  height,
  className,
  children,
}: {
  /** It may stand on the first screen: nobody should see its cards appear. */
  needed?: boolean
  height: number
  className: string
  children(): ReactNode
}) {
  const element = useRef<HTMLDivElement>(null)
  const near = useNear(element)
  const shown = near || needed
  return (
    <div ref={element} className={className} style={shown ? undefined : { height }}>
      {shown && children()}
    </div>
  )
}

/** The items of a long list, `size` in each block. */
export const inBlocks = <Item,>(items: readonly Item[], size: number): (readonly Item[])[] =>
  Array.from({ length: Math.ceil(items.length / size) }, (_, block) =>
    items.slice(block * size, (block + 1) * size),
  )
