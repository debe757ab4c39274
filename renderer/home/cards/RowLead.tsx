interface RowLeadProps {
  /** The person whose picture it is. */
  name?: string | null;
  photo?: string | null;
  /** Without a name: the icon's name, as `rowIconClass` gives it. */
  icon: string;
  label?: string | null;
}

/** The small picture at the start of a row. */
export function RowLead(_props: RowLeadProps) {
  return null;
}
