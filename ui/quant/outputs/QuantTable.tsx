import { plural } from '../../../core/base/text'
import {
  type Formats,
  formatCell,
  formatOf,
  numericColumn,
} from '../../../core/quant/model/cell-text'
import type { OutputTable } from '../../../core/quant/model/output-content'

interface QuantTableProps {
  table: OutputTable
  formats?: Formats | undefined
  /** Says how many rows were left out. */
  more?: string
  /** Shows the cells as R wrote them. */
  raw?: boolean
}

export function QuantTable({ table, formats, more, raw = false }: QuantTableProps) {
  const columns = table.columns.map((name, index) => {
    const format = formatOf(formats, name)
    const isNumeric = numericColumn(
      table.rows.map((row) => row[index] ?? ''),
      format,
    )
    return { name, format, className: isNumeric ? 'qm-numeric' : undefined }
  })
  return (
    <>
      <div className="qm-quant-table">
        <table>
          <thead>
            <tr>
              {columns.map(({ name, className }, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: two columns may have one name
                <th key={index} scope="col" className={className}>
                  {name}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {table.rows.map((row, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: rows have no name of their own
              <tr key={at}>
                {columns.map(({ format, className }, index) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: two columns may have one name
                  <td key={index} className={className}>
                    {raw ? row[index] : formatCell(row[index] ?? '', format)}
                  </td>
                ))}
              </tr>
            ))}
          </tbody>
        </table>
      </div>
      {table.more > 0 && (
        <p className="qm-quiet-text">
          {more ?? `and ${plural(table.more, 'more row')}; open the CSV for all of them.`}
        </p>
      )}
    </>
  )
}
