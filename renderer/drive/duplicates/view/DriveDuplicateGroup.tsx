/*
 * Draws one group of duplicate files: a heading that says how the files relate, a button that
 * declares them not duplicates, and a list with one row per file. The group comes from the review,
 * while permissions, connection state and commands come from the shared access object, which is
 * passed on to the rows. Dismissing removes the section that holds the focused button, so the
 * focus target is chosen before the command runs and applied a frame later.
 */
import { type MouseEvent, memo } from 'react';
import { shallowEqual } from 'react-redux';
import controls from '../../../foundation/controls/controls.module.css';
import { translateFormat } from '../../../foundation/text/translateFormat';
import tool from '../../cards/tool.module.css';
import { driveCountText } from '../../text/driveCountText';
import { driveText } from '../../text/driveText';
import type { DuplicateReviewGroup } from '../duplicatesReview';
import { DriveDuplicateRow } from './DriveDuplicateRow';
import styles from './DriveDuplicates.module.css';
import type { DuplicatesAccess } from './duplicatesAccess';

interface DriveDuplicateGroupProps {
  group: DuplicateReviewGroup;
  access: DuplicatesAccess;
}

const GROUP = '[data-duplicate-group]';

/**
 * Dismisses a group and moves the keyboard focus to the next or previous group, or to the Close button if there is
 * none.
 */
function dismissFrom(button: HTMLElement, dismiss: () => void): void {
  const own = button.closest(GROUP);
  const root = button.closest('[data-testid="drive-duplicates"]');
  const all = [...(root?.querySelectorAll(GROUP) ?? [])];
  const at = own ? all.indexOf(own) : -1;
  // The neighbour must be found before dismissing, while the group is still in the list. With
  // groups A, B and C, dismissing B picks C, and dismissing C finds nothing at index 3 and falls
  // back to B. A lone group has no neighbour, so focus goes to Close.
  const neighbour = all[at + 1] ?? all[at - 1];
  dismiss();
  // Waits one frame so that React can remove the group first. If the group is still on the page by
  // then, focus stays where it is.
  requestAnimationFrame(() => {
    // If the user has already focused another element, that element keeps the focus.
    if (own?.isConnected || document.activeElement !== document.body) return;
    // The neighbour may itself have gone in the meantime, or may have no dismiss button; in both
    // cases Close is used.
    const next = neighbour?.isConnected && neighbour.querySelector<HTMLElement>('[data-duplicate-dismiss]');
    (next || root?.querySelector<HTMLElement>('[data-tool-close]'))?.focus();
  });
}

/** True when a group looks the same as before and need not be rendered again. There may be thousands of groups. */
const isSame = (before: DriveDuplicateGroupProps, { group, access }: DriveDuplicateGroupProps) =>
  before.access === access &&
  before.group.key === group.key &&
  before.group.rows.length === group.rows.length &&
  group.rows.every((row, at) => shallowEqual(row, before.group.rows[at]));

/**
 * Skipping a render depends on the access object keeping its identity, so whoever builds it must
 * memoize it. A new access object redraws every group.
 */
export const DriveDuplicateGroup = memo(({ group, access }: DriveDuplicateGroupProps) => {
  const { key, kind, similarity, rows } = group;
  const { canDismiss, trashing, online, commands } = access;
  const label = rows[0]?.name;
  const about = [driveText(`dup_${kind}`), driveCountText('tidy_files_count', rows.length)];
  // The similarity is a fraction shown as a whole percentage, so 0.934 becomes 93. Null means
  // there is no figure to show.
  if (kind === 'similar' && similarity !== null) {
    about.push(translateFormat('drive_dup_alike', { percent: Math.round(similarity * 100) }));
  }
  const dismiss = ({ currentTarget }: MouseEvent<HTMLElement>) =>
    dismissFrom(currentTarget, () => commands.onDismiss(key));
  return (
    <section className={tool.box} aria-label={label} data-duplicate-group={key}>
      <header className={styles.groupHead}>
        <span>{about.join(' · ')}</span>
        {canDismiss && (
          <button
            type="button"
            className={controls.link}
            title={driveText('dup_not_duplicates_hint')}
            data-duplicate-dismiss={key}
            disabled={trashing || !online}
            onClick={dismiss}
          >
            {driveText('dup_not_duplicates')}
          </button>
        )}
      </header>
      <ul className={styles.rows} aria-label={label}>
        {rows.map((row) => (
          <DriveDuplicateRow key={row.id} row={row} group={group} access={access} />
        ))}
      </ul>
    </section>
  );
}, isSame);
