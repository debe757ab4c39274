/*
 * Small parts that the drawers for focus items and for requests have in common: the confirm and
 * cancel buttons, a row of a description list and the field for a reason. They keep no state and
 * leave all rules to the drawer that uses them.
 */
import { Button, Textarea } from '@mantine/core';
import { translator } from '../../foundation/text/translator';
import styles from './drawers.module.css';

interface DrawerConfirmButtonsProps {
  canConfirm: boolean;
  busy: boolean;
  onConfirm: () => void;
  onCancel: () => void;
}

/**
 * `busy` blocks both buttons, so a running request can't be cancelled from here. `canConfirm`
 * leaves the cancel button alone, so the user can still go back when offline.
 */
export function DrawerConfirmButtons({ canConfirm, busy, onConfirm, onCancel }: DrawerConfirmButtonsProps) {
  return (
    <div className={styles.confirm}>
      <Button disabled={!canConfirm || busy} onClick={onConfirm}>
        {translator.__('confirm')}
      </Button>
      <Button variant="default" disabled={busy} onClick={onCancel}>
        {translator.__('cancel_word')}
      </Button>
    </div>
  );
}

/** Shows a detail with its name. Renders nothing without a value. */
export function DetailRow({ term, value }: { term: string; value: string | null | undefined }) {
  // An empty string counts as no value too.
  if (!value) return null;
  return (
    <div>
      <dt>{term}</dt>
      <dd>{value}</dd>
    </div>
  );
}

interface ReasonFieldProps {
  required: boolean;
  value: string;
  disabled: boolean;
  onChange: (reason: string) => void;
}

/**
 * `required` changes just the label. The caller has to block the confirm button itself while the
 * reason is missing. The ID is fixed, so a page may hold one such field at a time.
 */
export function ReasonField({ required, value, disabled, onChange }: ReasonFieldProps) {
  return (
    <Textarea
      id="home-reason"
      data-autofocus
      label={translator.__(required ? 'home_reason_required' : 'home_reason_optional')}
      rows={4}
      disabled={disabled}
      value={value}
      onChange={({ currentTarget }) => onChange(currentTarget.value)}
    />
  );
}
