/*
 * Shows one drive item with its actions, warnings and main facts, and lets the user close it by
 * button or Escape. The outer component decides from the panel model whether there is anything to
 * show, and the inner one renders it. What is shown comes from the model, and closing goes back
 * through it, so the pane itself holds only references to its heading and its scrolling body. It
 * uses them to reset scroll position and focus when another item arrives.
 */
import { Button } from '@mantine/core';
import { X } from 'lucide-react';
import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { WaitingLine } from '../../foundation/controls/WaitingLine';
import { DriveDetailActions } from '../list/DriveDetailActions';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import type { DriveItem } from '../state/driveState';
import { DriveIcon } from '../text/DriveIcon';
import { DriveWarning } from '../text/DriveWarning';
import { driveIconName } from '../text/driveIconName';
import { driveGrantText, driveText } from '../text/driveText';
import { formatDriveDate } from '../text/formatDriveDate';
import { formatDriveSize } from '../text/formatDriveSize';
import styles from './DriveDetailsPane.module.css';
import { scanText } from './scanText';

/**
 * Connects the scrolling section to the heading that names it for screen readers. The ID is fixed,
 * so only one pane may be on the page at a time.
 */
const HEADING_ID = 'drive-details-heading';

function Pane({ model, item }: { model: DrivePanelModel; item: DriveItem }) {
  const { state, narrow, online, closeDetails } = model;
  const { detailLoading, dialog, previewOpen } = state;
  const heading = useRef<HTMLHeadingElement>(null);
  const body = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the focus moves only when another item is shown
  useLayoutEffect(() => {
    // React keeps the same elements when the item changes, so without this the new item would open
    // at the scroll position of the previous one.
    if (body.current) body.current.scrollTop = 0;
    // An open preview keeps the keyboard focus. Otherwise, its arrow keys and Escape would stop working.
    if (narrow && !previewOpen) heading.current?.focus({ preventScroll: true });
  }, [item.id]);

  const onKeyDown = (event: KeyboardEvent) => {
    // Escape closes only the topmost thing. The pane leaves the key alone if an inner control has
    // already handled it, or while a dialog, a preview or a full-screen element is open.
    const isForOthers = event.defaultPrevented || dialog !== null || previewOpen || Boolean(document.fullscreenElement);
    if (event.key !== 'Escape' || isForOthers) return;
    event.preventDefault();
    // Keeps handlers further up from reacting to the same key press as well.
    event.stopPropagation();
    closeDetails();
  };
  // Version 3 gives the translated word, then "3 · " in front of the file size. Without a version
  // number, the line shows the size alone.
  const version = item.version_number ? `${driveText('version')} ${item.version_number} · ` : '';
  const scanned = scanText(item);
  // The first value of each pair is the key of the translated label and also the React key of its
  // row, so it must be unique. `as const` keeps these keys as literal types for `driveText`.
  const facts = [
    ['owner', item.owner_name || '—'],
    ['modified', formatDriveDate(item.updated_at)],
    ['your_access', item.role ? driveGrantText(item.role) : driveText('read_only')],
  ] as const;
  return (
    <aside
      className={styles.pane}
      data-narrow={narrow || undefined}
      aria-label={driveText('details')}
      onKeyDown={onKeyDown}
    >
      <header className={styles.head}>
        <div className={styles.title}>
          <div>
            <h2 ref={heading} id={HEADING_ID} tabIndex={-1} title={item.name}>
              <DriveIcon name={driveIconName(item)} size={20} />
              <span dir="auto">{item.name}</span>
            </h2>
            <p>
              {version}
              {formatDriveSize(item.byte_size)}
            </p>
          </div>
          {narrow ? (
            <Button size="xs" variant="default" onClick={closeDetails}>
              {driveText('back_files')}
            </Button>
          ) : (
            <button
              type="button"
              className={controls.iconButton}
              title={driveText('close')}
              aria-label={driveText('close')}
              onClick={closeDetails}
            >
              <Icon icon={X} />
            </button>
          )}
        </div>
        <DriveDetailActions model={model} item={item} />
      </header>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: allows scrolling by keyboard */}
      <section ref={body} className={styles.body} aria-labelledby={HEADING_ID} tabIndex={0}>
        {detailLoading && <WaitingLine text={driveText('refreshing')} />}
        {scanned && <DriveWarning>{scanned}</DriveWarning>}
        {!online && <DriveWarning>{driveText('offline_detail')}</DriveWarning>}
        <dl className={styles.facts}>
          {facts.map(([label, value]) => (
            <div key={label}>
              <dt>{driveText(label)}</dt>
              <dd dir="auto">{value}</dd>
            </div>
          ))}
        </dl>
      </section>
    </aside>
  );
}

/** Shows the details of an item beside the list, or instead of the list in a narrow window. */
export function DriveDetailsPane({ model }: { model: DrivePanelModel }) {
  // The two values are checked separately, so an item can stay in the state while its pane is
  // hidden.
  const { detail, detailVisible } = model.state;
  return detail && detailVisible && <Pane model={model} item={detail} />;
}
