/*
 * Joins the colleagues into one running line of text, in which each name is a button that passes
 * the user's ID to `onMessage`.
 */
import { Fragment } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { TeamOut } from '../homeSchemas';
import styles from './schedule.module.css';

/** Lists colleagues who are away today. */
export function TeamOutLine({ teamOut, onMessage }: { teamOut: TeamOut | null; onMessage: (userId: number) => void }) {
  if (!teamOut || teamOut.total <= 0) return null;
  const { people, total } = teamOut;
  // The colleagues counted in `total` but not listed in `people`. With a total of 9 and 6 people
  // listed, the line ends with a count of 3; at 0 that ending is left out.
  const more = total - people.length;
  return (
    <p className={styles.line}>
      {translator.__('home_out_today')}{' '}
      {people.map(({ user_id: id, name, label, leave_type: type }, place) => (
        <Fragment key={id}>
          {place > 0 && ' · '}
          <span className={styles.nameAndComma}>
            <button type="button" className={`${controls.link} ${styles.person}`} onClick={() => onMessage(id)}>
              {name}
            </button>
            {label && ','}
          </span>
          {label && ` ${label}`}
          {type && ` (${type})`}
        </Fragment>
      ))}
      {more > 0 && ` · ${translateFormat('home_out_more', { count: more })}`}
    </p>
  );
}
