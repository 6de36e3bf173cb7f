/** Who a commit or a record is by. */
export interface Identity {
  name: string
  email: string
}
