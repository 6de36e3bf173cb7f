import { Fragment } from 'react'
import { spelledDay } from './days'

/** A text in which a day such as 2025-06-01 stands as people write it, on one line. */
export const WithDays = ({ children }: { children: string }) =>
  children.split(/(\d{4}-\d\d-\d\d)/).map((part, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the parts of one text
    <Fragment key={index}>
      {index % 2 === 1 ? <span className="qm-day">{spelledDay(part)}</span> : part}
    </Fragment>
  ))
