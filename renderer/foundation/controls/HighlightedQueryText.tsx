interface HighlightedQueryTextProps {
  /** A translated text with a placeholder such as {{query}}. */
  text: string;
  value: string;
  /** The name of the placeholder in `text`. */
  slot?: string;
  className?: string;
}

/** Shows `text` with `value` in bold instead of the placeholder. */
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
