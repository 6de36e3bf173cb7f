import './logo.css'

/** The app's name as its mark. */
export const Logo = ({ className = '' }: { className?: string }) => (
  <span className={`qm-logo ${className}`.trim()} role="img" aria-label="Quillmoor">
    Quillmoor
    <svg viewBox="0 0 10 10" aria-hidden="true">
      <path d="M5 0l5 5-5 5-5-5z" />
    </svg>
  </span>
)
