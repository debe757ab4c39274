import { Alert, Button, Checkbox, NativeSelect, SegmentedControl, Textarea, TextInput } from '@mantine/core';
import { type FormEvent, useState } from 'react';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialogStyles from '../../foundation/dialogs/Dialog.module.css';
import { translator } from '../../foundation/text/translator';
import type { TodayActions } from '../actions/todayActions';
import rowStyles from '../cards/rows.module.css';
import type { LeaveRequest, LeaveType } from '../homeSchemas';
import { isValidLeave, leaveDays, mayBeHalf, needsDocument } from './leaveRequestRules';
import { useDialogSending } from './useDialogSending';
import styles from './you.module.css';

interface LeaveRequestDialogProps {
  open: boolean;
  types: readonly LeaveType[];
  today: string;
  onClose: () => void;
  onSubmit: TodayActions['onRequestLeave'];
  onOpenLeave?: () => void;
}

type Period = 'morning' | 'afternoon';

function useLeaveForm(types: readonly LeaveType[], today: string) {
  const [form, setForm] = useState({
    typeId: types[0]?.id ?? 0,
    start: today,
    end: today,
    isHalf: false,
    period: 'morning' as Period,
    note: '',
  });
  const change = (part: Partial<typeof form>) => setForm((last) => ({ ...last, ...part }));
  const type = types.find(({ id }) => id === form.typeId);
  const days = leaveDays(form.start, form.end);
  const canBeHalf = mayBeHalf(type, days);
  // A tick that no longer fits the days counts for nothing, and holds again when it does.
  const isHalf = form.isHalf && canBeHalf;
  const note = form.note.trim();
  const request: LeaveRequest = {
    leave_type_id: form.typeId,
    start_date: form.start,
    end_date: form.end,
    half_day: isHalf,
    ...(isHalf && { half_day_period: form.period }),
    ...(note && { notes: note }),
  };
  const lacksDocument = needsDocument(type, days);
  return { form, change, canBeHalf, isHalf, request, lacksDocument, canSend: Boolean(type) && isValidLeave(request) };
}

/** Asks for time off. It is there while it is open, so that it begins anew each time. */
export function LeaveRequestDialog(props: LeaveRequestDialogProps) {
  const { open, types, today, onClose, onSubmit, onOpenLeave } = props;
  const { form, change, canBeHalf, isHalf, request, lacksDocument, canSend } = useLeaveForm(types, today);
  const { isSending, isUnsure, error, send } = useDialogSending('home_leave_failed');
  const isHeld = isSending || isUnsure;
  const isReady = canSend && !lacksDocument && !isSending;
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (isReady) void send((key) => onSubmit(request, key));
  };
  return (
    <Dialog
      opened={open}
      onClose={onClose}
      size="sm"
      closeOnClickOutside={false}
      title={translator.__('home_leave_request')}
    >
      <form className={dialogStyles.form} noValidate onSubmit={submit}>
        <NativeSelect
          data-autofocus
          label={translator.__('home_leave_type')}
          disabled={isHeld}
          data={types.map(({ id, name }) => ({ value: String(id), label: name }))}
          value={String(form.typeId)}
          onChange={({ currentTarget }) => change({ typeId: Number(currentTarget.value) })}
        />
        <div className={styles.dates}>
          <TextInput
            type="date"
            label={translator.__('home_leave_from')}
            min={today}
            disabled={isHeld}
            value={form.start}
            onChange={({ currentTarget: { value } }) =>
              change({ start: value, ...(value > form.end && { end: value }) })
            }
          />
          <TextInput
            type="date"
            label={translator.__('home_leave_to')}
            min={form.start}
            disabled={isHeld}
            value={form.end}
            onChange={({ currentTarget }) => change({ end: currentTarget.value })}
          />
        </div>
        {canBeHalf && (
          <div className={styles.half}>
            <Checkbox
              label={translator.__('home_leave_half_day')}
              disabled={isHeld}
              checked={isHalf}
              onChange={({ currentTarget }) => change({ isHalf: currentTarget.checked })}
            />
            {isHalf && (
              <SegmentedControl
                size="xs"
                aria-label={translator.__('home_leave_half_day')}
                disabled={isHeld}
                value={form.period}
                data={(['morning', 'afternoon'] as const).map((value) => ({
                  value,
                  label: translator.__(`home_leave_${value}`),
                }))}
                onChange={(period) => change({ period: period as Period })}
              />
            )}
          </div>
        )}
        <Textarea
          label={translator.__('home_leave_note')}
          rows={2}
          readOnly={isHeld}
          value={form.note}
          onChange={({ currentTarget }) => change({ note: currentTarget.value })}
        />
        {lacksDocument && (
          <Alert color="yellow">
            {translator.__('home_leave_needs_document')}{' '}
            {onOpenLeave && (
              <button type="button" className={rowStyles.link} onClick={onOpenLeave}>
                {translator.__('home_leave_open')}
              </button>
            )}
          </Alert>
        )}
        {error && (
          <Alert color="red" role="alert">
            {error}
          </Alert>
        )}
        <div className={dialogStyles.buttons}>
          <Button variant="default" onClick={onClose}>
            {translator.__('cancel_word')}
          </Button>
          <Button type="submit" disabled={!isReady}>
            {translator.__('home_leave_send')}
          </Button>
        </div>
      </form>
    </Dialog>
  );
}
