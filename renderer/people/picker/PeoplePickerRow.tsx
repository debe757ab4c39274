/*
 * Draws one search result as a button with a picture, a name and optional details. A click hands
 * the row's `value` to `onPick` unchanged, so the row needs to know nothing about what it stands
 * for. The list around it decides which row Tab can reach.
 */
import { DateTime } from '../../foundation/dates/DateTime';
import { decodeBasicEntities } from '../../foundation/messageText/htmlEntities';
import { presenceFlagClass } from '../../foundation/presence';
import { translator } from '../../foundation/text/translator';
import type { Person } from '../../server/chatAdapters/records';
import rowStyles from '../rows/row.module.css';
import { EntryPicture, type Pictured } from './EntryPicture';
import styles from './PeoplePicker.module.css';

type Time = string | number | null;

export interface PickerRow<Value> extends Pictured, Partial<Pick<Person, 'onlineState'>> {
  /**
   * Also written to the button as `data-arrow-row`, and must be unique within the list.
   */
  key: string | number;
  /** Passed to `onPick` when the user chooses this row. */
  value: Value;
  name: string;
  /** Additional text, for example "Sales". It helps to distinguish people with the same name. */
  lookaheadValue?: string;
  /** True when the person is already a member of the room. */
  isTeamMember?: boolean;
  /** Time of the last activity. Undefined hides the column. */
  time?: Time;
}

/**
 * Accepts milliseconds as a number or as a string of digits, and date text. Both 5000 and "5000"
 * give the stamp 5000. Null becomes an empty string, which parses to NaN.
 */
function agoText(time: Time): string {
  const isStamp = typeof time === 'number' || /^\d+$/.test(time ?? '');
  const stamp = isStamp ? Number(time) : Date.parse(time ?? '');
  // NaN fails this comparison just as zero and negative stamps do, so they all show "-".
  return stamp > 0 ? new DateTime(stamp).getAgo() : '-';
}

interface PeoplePickerRowProps<Value> {
  row: PickerRow<Value>;
  isTabStop: boolean;
  onPick: (value: Value) => void;
}

export function PeoplePickerRow<Value>({ row, isTabStop, onPick }: PeoplePickerRowProps<Value>) {
  // Decoded once for the text, the tooltip and the picture, where it must follow the spread `row`
  // to replace the raw name.
  const name = decodeBasicEntities(row.name);
  const addition = decodeBasicEntities(row.lookaheadValue);
  return (
    <button
      type="button"
      className={styles.person}
      data-arrow-row={row.key}
      data-testid="people-picker-row"
      tabIndex={isTabStop ? 0 : -1}
      onClick={() => onPick(row.value)}
    >
      <span className={`${rowStyles.picture} ${row.onlineState ? presenceFlagClass(row.onlineState) : ''}`}>
        <EntryPicture {...row} name={name} size={28} />
      </span>
      <span className={styles.name} dir="auto" title={addition ? `${name} - ${addition}` : name}>
        {name}
        {addition && <em> - {addition}</em>}
      </span>
      {row.isTeamMember && <span className={styles.aside}>{translator.__('already_group_member')}</span>}
      {row.time !== undefined && <span className={styles.aside}>{agoText(row.time)}</span>}
    </button>
  );
}
