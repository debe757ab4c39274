/*
 * Renders the form for a new or an existing event. The draft belongs to the caller: an input
 * builds a complete new draft and passes it to `change`. The start, the end and the all-day
 * checkbox go through `useEventTimes`, because a new start can also move the end. Submitting stops
 * at a half-typed field, and otherwise goes through `useSubmitWhenAdded`, which receives `save`.
 * The form doesn't check the draft against the rules itself, but shows the `error` that it is
 * given.
 */
import { Alert, Button, Checkbox, type ComboboxItem, Select, Textarea, TextInput } from '@mantine/core';
import { SquareArrowOutUpRight } from 'lucide-react';
import { type SubmitEvent, useLayoutEffect, useMemo, useRef } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { DateInput } from '../../foundation/controls/DateInput';
import { DiscardChangesDialog } from '../../foundation/controls/DiscardChangesDialog';
import { focusHalfTyped, halfTypedIn } from '../../foundation/controls/focusHalfTyped';
import { Icon } from '../../foundation/controls/Icon';
import { SearchedSelect } from '../../foundation/controls/SearchedSelect';
import { keepTextFocusOnClick } from '../../foundation/dialogs/Dialog';
import { useSubmitWhenAdded } from '../../foundation/searching/submitWhenAdded';
import { translator } from '../../foundation/text/translator';
import type { CalendarConfig } from '../calendarSchemas';
import styles from './CalendarEvent.module.css';
import type { CalendarPerson, EventDraft } from './eventDraft';
import { InvitePeople } from './InvitePeople';
import { useEventTimes } from './useEventTimes';

export interface CalendarEventEditorProps {
  draft: EventDraft;
  change: (draft: EventDraft) => void;
  config: CalendarConfig;
  /** False for a new event. */
  editing: boolean;
  busy: boolean;
  online: boolean;
  /**
   * Also the key of the alert, so a different message creates a new alert element, which screen
   * readers can announce again.
   */
  error: string | null;
  /** Loads the event again. Offered after somebody else has changed it. */
  reload?: () => void;
  save: () => void;
  close: () => void;
  query: string;
  search: (query: string) => void;
  people: readonly CalendarPerson[];
  /**
   * The guests with their names, shown as buttons. Must agree with `draft.inviteeIds`, which
   * decides who is still offered in the search.
   */
  chosen: readonly CalendarPerson[];
  /** Adds a person to the guests, or removes a person who is already a guest. */
  pick: (person: CalendarPerson) => void;
  searching: boolean;
  searchError: string | null;
  /** Opens the full editor in the browser. */
  advanced: () => void;
}

const LONGEST_TITLE = 250;

/** The present names of time zones that the browser only lists under their old names, such as "Asia/Calcutta". */
const RENAMED_ZONES = ['Asia/Ho_Chi_Minh', 'Asia/Kathmandu', 'Asia/Kolkata', 'Asia/Yangon', 'Europe/Kyiv'];

/**
 * Returns all time zones that the browser knows. Adds the event's own time zone, because the browser may not know it.
 */
function zonesWith(zone: string): ComboboxItem[] {
  // The set removes duplicates: if the browser lists "Asia/Kolkata" itself, or if the event's zone
  // is "UTC", the name still appears once.
  const zones = new Set(['UTC', ...Intl.supportedValuesOf('timeZone'), ...RENAMED_ZONES, zone]);
  return [...zones].map((name) => ({ value: name, label: name }));
}

const visibilityTexts = new Map([
  ['public', 'calendar_visibility_public'],
  ['private', 'calendar_visibility_private'],
]);
/**
 * A value without an entry gets a capital first letter before it goes to the translator, such as
 * "Confidential" for "confidential".
 */
const visibilityLabel = (value: string) =>
  translator.__(visibilityTexts.get(value) ?? value.charAt(0).toUpperCase() + value.slice(1));

export function CalendarEventEditor(props: CalendarEventEditorProps) {
  const { draft, change, config, editing, busy, online, error, reload, save, close, advanced } = props;
  const title = useRef<HTMLInputElement>(null);
  // Runs only on mount. Without the empty list, each keystroke in another field would move the
  // focus back to the title.
  useLayoutEffect(() => title.current?.focus(), []);
  const zones = useMemo(() => zonesWith(draft.timeZone), [draft.timeZone]);
  // Keeps the event's present visibility selectable even if the calendar doesn't offer it. With
  // "public" and "private" on offer, a draft with "confidential" gives three choices. A draft with
  // an empty visibility gives two, because the empty string is filtered out.
  const visibilities = [...new Set([...config.visibility, draft.visibility])].filter(Boolean);
  // The guest search is shown only for new events. While editing, an empty text is passed, because
  // the user would have no field in which to clear a leftover query.
  const { send, isWaiting, leftOutProps } = useSubmitWhenAdded(save, editing ? '' : props.query);
  // Starts from the draft of this render, so of two calls in the same handler, the second would
  // undo the first. Values that change together belong in one call.
  const set = (part: Partial<EventDraft>) => change({ ...draft, ...part });
  // Passed as a function, so that the inputs are read when the answer is needed. During the first
  // render, the form doesn't exist yet.
  const times = useEventTimes(draft, change, () => Boolean(halfTypedIn(title.current?.form)));
  const submit = (event: SubmitEvent<HTMLFormElement>) => {
    event.preventDefault();
    if (focusHalfTyped(event.currentTarget)) return;
    send();
    // `noValidate` lets the form be submitted with empty required fields, so `send` runs first and
    // the caller can report the error. Then the first empty field gets the focus. A title of only
    // spaces counts as empty.
    const needed = event.currentTarget.querySelectorAll<HTMLInputElement>('input[required]');
    [...needed].find(({ value }) => !value.trim())?.focus();
  };
  const saveLabel = editing ? 'calendar_save_changes' : 'calendar_create_event';
  // Must fit the text in the draft: an input of type `date` shows 2024-09-06, but not
  // 2024-09-06T09:00, which needs `datetime-local`.
  const timeType = draft.allDay ? 'date' : 'datetime-local';
  return (
    <>
      <form className={styles.form} aria-busy={busy} noValidate onSubmit={submit}>
        <fieldset disabled={busy}>
          <TextInput
            ref={title}
            label={translator.__('calendar_title_field')}
            required
            maxLength={LONGEST_TITLE}
            data-autofocus
            value={draft.title}
            onChange={({ currentTarget }) => set({ title: currentTarget.value })}
          />
          <Checkbox
            label={translator.__('calendar_all_day')}
            checked={draft.allDay}
            onChange={({ currentTarget }) => times.setAllDay(currentTarget.checked)}
          />
          <div className={styles.times}>
            <DateInput
              type={timeType}
              label={translator.__('calendar_starts')}
              required
              value={draft.start}
              onChange={times.setStart}
            />
            <DateInput
              type={timeType}
              label={translator.__('calendar_ends')}
              required
              value={draft.end}
              onChange={times.setEnd}
            />
          </div>
          <SearchedSelect
            label={translator.__('calendar_time_zone')}
            data={zones}
            value={draft.timeZone}
            onChange={(timeZone) => timeZone && set({ timeZone })}
          />
          <TextInput
            label={translator.__('calendar_location')}
            required={!editing}
            placeholder={translator.__('calendar_location_hint')}
            value={draft.location}
            onChange={({ currentTarget }) => set({ location: currentTarget.value })}
          />
          {!editing && <InvitePeople {...props} />}
          <Textarea
            label={translator.__('calendar_description')}
            rows={4}
            value={draft.description}
            onChange={({ currentTarget }) => set({ description: currentTarget.value })}
          />
          <Select
            label={translator.__('calendar_visibility')}
            allowDeselect={false}
            data={visibilities.map((value) => ({ value, label: visibilityLabel(value) }))}
            value={draft.visibility || null}
            onChange={(visibility) => visibility && set({ visibility })}
          />
        </fieldset>
        <button type="button" className={`${controls.link} ${styles.advanced}`} disabled={busy} onClick={advanced}>
          {translator.__('calendar_more_options')} <Icon icon={SquareArrowOutUpRight} size={14} />
        </button>
        <footer className={styles.buttons}>
          {error && (
            <Alert key={error} className={styles.error} color="red" role="alert">
              {error}
              {reload && (
                <Button variant="default" size="xs" disabled={busy} onClick={reload}>
                  {translator.__('calendar_reload_event')}
                </Button>
              )}
            </Alert>
          )}
          <Button variant="default" disabled={busy} onClick={close} {...keepTextFocusOnClick}>
            {translator.__('calendar_cancel')}
          </Button>
          <Button type="submit" loading={isWaiting} disabled={busy || !online || !config.can_create}>
            {translator.__(busy ? 'calendar_saving' : saveLabel)}
          </Button>
        </footer>
      </form>
      <DiscardChangesDialog {...leftOutProps} />
    </>
  );
}
