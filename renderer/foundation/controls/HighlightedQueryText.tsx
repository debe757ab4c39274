interface HighlightedQueryTextProps {
  /** A translated text with a placeholder. */
  text: string;
  value: string;
  /** The placeholder's name. */
  slot?: string;
  className?: string;
}

/** A text with its value in bold. */
export function HighlightedQueryText({ text, value, slot = 'query', className }: HighlightedQueryTextProps) {
  const [before = '', ...rest] = text.split(`{{${slot}}}`);
  return (
    <span className={className}>
      {rest.length > 0 ? before : `${text} `}
      <strong>{value}</strong>
      {rest.join(value)}
    </span>
  );
}
