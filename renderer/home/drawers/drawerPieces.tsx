interface DrawerConfirmButtonsProps {
  canConfirm: boolean;
  busy: boolean;
  onConfirm: () => void;
  onCancel: () => void;
}

export function DrawerConfirmButtons(_props: DrawerConfirmButtonsProps) {
  return null;
}

/** Left out when there is no value. */
export function DetailRow(_props: { term: string; value: string | null | undefined }) {
  return null;
}

interface ReasonFieldProps {
  required: boolean;
  value: string;
  disabled: boolean;
  onChange: (reason: string) => void;
}

export function ReasonField(_props: ReasonFieldProps) {
  return null;
}
