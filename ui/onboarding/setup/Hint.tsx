import { Icon } from '../../kit/icons/Icon'

/** Good to know, without anything to do about it. */
export const Hint = ({ children }: { children: string }) => (
  <p className="qm-setup-hint">
    <Icon name="info" size={14} />
    {children}
  </p>
)
