import { Alert, Checkbox, NativeSelect, SegmentedControl, Textarea } from '@mantine/core';
import { type SubmitEvent, useEffect, useRef, useState } from 'react';
import { z } from 'zod';
import controls from '../../foundation/controls/controls.module.css';
import { DateInput } from '../../foundation/controls/DateInput';
import { halfTypedIn } from '../../foundation/controls/focusHalfTyped';
import dialogStyles from '../../foundation/dialogs/Dialog.module.css';
import { FormDialog } from '../../foundation/dialogs/FormDialog';
import { savedEntries } from '../../foundation/session/savedEntries';
import { translator } from '../../foundation/text/translator';
import { flag, number, text } from '../../server/apiSchemas/schemaParts';
import type { TodayActions } from '../actions/todayActions';
import type { LeaveRequest, LeaveType } from '../homeSchemas';
import { canBeHalfDay, isValidLeave, leaveDays, needsDocument } from './leaveRequestRules';
import { SavedFormFooter } from './SavedFormFooter';
import { useSavedForm } from './useSavedForm';
import styles from './you.module.css';

interface LeaveRequestDialogProps {
  open: boolean;
  types: readonly LeaveType[];
  today: string;
  onClose: () => void;
  onSubmit: TodayActions['onRequestLeave'];
  onOpenLeave?: () => void;
}

const Period = z.enum(['morning', 'afternoon']);

const LeaveForm = z.object({ typeId: number, start: text, end: text, isHalf: flag, period: Period, note: text });
type LeaveForm = z.infer<typeof LeaveForm>;

const savedLeaveForms = savedEntries('today.leave', z.object({ form: LeaveForm, key: text }));

/**
 * Returns a new form, or the one that the user has not finished. In an unfinished form, a past start date becomes
 * today, and a deleted kind of leave becomes the first in the list.
 */
function beginLeave(types: readonly LeaveType[], today: string, last?: LeaveForm): LeaveForm {
  const typeId = types.find(({ id }) => id === last?.typeId)?.id ?? types[0]?.id ?? 0;
  if (!last) return { typeId, start: today, end: today, isHalf: false, period: 'morning', note: '' };
  if (last.start >= today) return { ...last, typeId };
  return { ...last, typeId, start: today, end: last.end > today ? last.end : today };
}

function readLeave(types: readonly LeaveType[], form: LeaveForm) {
  const type = types.find(({ id }) => id === form.typeId);
  const days = leaveDays(form.start, form.end);
  const canBeHalf = canBeHalfDay(type, days);
  // The form keeps the choice of half a day even while it isn't possible, in case the dates or the kind of leave change
  // again.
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
  return { canBeHalf, isHalf, request, lacksDocument, canSend: Boolean(type) && isValidLeave(request) };
}

/** Dialog to request time off. Unmount it when it closes, because an unfinished request is only restored on mount. */
export function LeaveRequestDialog(props: LeaveRequestDialogProps) {
  const { open, types, today, onClose, onSubmit, onOpenLeave } = props;
  const { form, write, close, isSending, isUnsure, error, send } = useSavedForm({
    kept: savedLeaveForms,
    about: 'request',
    begin: (last?: LeaveForm) => beginLeave(types, today, last),
    failedText: 'home_leave_failed',
    onClose,
  });
  const change = (part: Partial<LeaveForm>) => write({ ...form, ...part });
  /**
   * The end date that the user has chosen. A half-typed start date can be later than this and move the form's end date,
   * which is then restored from here.
   */
  const chosenEnd = useRef(form.end);
  const { canBeHalf, isHalf, request, lacksDocument, canSend } = readLeave(types, form);
  const isHeld = isSending || isUnsure;
  const [dateError, setDateError] = useState('');
  // If midnight passes while the form is open, a start date that is now in the past is moved to the new day.
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs only when a new day begins, because a wrong date must stay visible while the user is typing
  useEffect(() => {
    if (!isHeld && form.start !== '' && form.start < today) write(beginLeave(types, today, form));
  }, [today, isHeld]);
  const isReady = canSend && !lacksDocument && !isSending;
  const submit = (event: SubmitEvent) => {
    event.preventDefault();
    const wrongDate = halfTypedIn(event.currentTarget);
    if (wrongDate) {
      const tooEarly = wrongDate.name === 'end' ? 'calendar_error_order' : 'home_leave_past';
      setDateError(translator.__(wrongDate.validity.rangeUnderflow ? tooEarly : 'chat_remind_pick_invalid'));
      wrongDate.focus();
    } else if (isReady) void send((key) => onSubmit(request, key));
  };
  return (
    <FormDialog
      opened={open}
      onClose={close}
      hasMuch={!isSending && form.note.trim() !== ''}
      size="sm"
      title={translator.__('home_leave_request')}
    >
      <form className={dialogStyles.form} noValidate onSubmit={submit} onChange={() => setDateError('')}>
        <NativeSelect
          data-autofocus
          label={translator.__('home_leave_type')}
          disabled={isHeld}
          data={types.map(({ id, name }) => ({ value: String(id), label: name }))}
          value={String(form.typeId)}
          onChange={({ currentTarget }) => change({ typeId: Number(currentTarget.value) })}
        />
        <div className={styles.dates}>
          <DateInput
            type="date"
            label={translator.__('home_leave_from')}
            min={today}
            disabled={isHeld}
            value={form.start}
            onChange={(value) =>
              change({ start: value, end: chosenEnd.current, ...(value > chosenEnd.current && { end: value }) })
            }
          />
          <DateInput
            type="date"
            name="end"
            label={translator.__('home_leave_to')}
            min={form.start}
            disabled={isHeld}
            value={form.end}
            onChange={(value) => {
              chosenEnd.current = value;
              change({ end: value });
            }}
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
                data={Period.options.map((value) => ({
                  value,
                  label: translator.__(`home_leave_${value}`),
                }))}
                onChange={(period) => change({ period: Period.parse(period) })}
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
              <button type="button" className={controls.link} onClick={onOpenLeave}>
                {translator.__('home_leave_open')}
              </button>
            )}
          </Alert>
        )}
        <SavedFormFooter
          error={dateError || error}
          isReady={isReady}
          sendLabel={translator.__('home_leave_send')}
          onCancel={close}
        />
      </form>
    </FormDialog>
  );
}
