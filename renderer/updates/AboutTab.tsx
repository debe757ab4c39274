/*
 * Draws the tab with the name of the app, its update channel and the state of updates. Both
 * components read the same update status from the store. `updateSectionView` turns that status
 * into texts and button states, so the markup here decides only what to show for each value.
 * Clicks dispatch request actions, and the tab changes when a new status reaches the store.
 */
import { Badge, Button, Progress, Tooltip } from '@mantine/core';
import { useDispatch, useSelector } from 'react-redux';
import { MakerWordmark } from '../foundation/controls/MakerWordmark';
import type { AppDispatch } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import {
  openWhatsNew,
  requestUpdateAllow,
  requestUpdateCheck,
  requestUpdateDownload,
  requestUpdateRestart,
} from './updateActions';
import { toneColors, updateSectionView } from './updateSectionView';
import { selectUpdateStatus } from './updateSelectors';
import styles from './updates.module.css';

/**
 * Turns the name of an operation in the view into the action creator for the main button. Each is
 * called without arguments, so an operation that needs one does not fit here.
 */
const operations = {
  check: requestUpdateCheck,
  restart: requestUpdateRestart,
  download: requestUpdateDownload,
  allow: requestUpdateAllow,
};

/**
 * Translation keys by channel. A channel without an entry here would have no text for its badge.
 */
const channelKeys = { production: 'update_channel_production', qa: 'update_channel_qa' };

/**
 * Shows nothing until a first status has reached the store.
 */
function UpdatesSection() {
  const dispatch = useDispatch<AppDispatch>();
  const state = useSelector(selectUpdateStatus);
  if (!state) return null;
  // `progress` has three cases: undefined hides the bar, null shows a full, striped and animated
  // bar for an unknown amount, and a number is the value of a plain bar. 0 is therefore still
  // shown. A held action keeps its button visible with a tooltip, and the click handler itself
  // must ignore clicks, because the button is not really disabled.
  const { pill, detail, progress, action, whatsInIt, check, lastChecked } = updateSectionView(state);
  return (
    <section className={styles.section}>
      <h3>{translator.__('update_heading')}</h3>
      <p className={styles.status} role="status">
        {pill && (
          <Badge variant="light" color={toneColors[pill.tone]}>
            {pill.text}
          </Badge>
        )}
        <span>{detail}</span>
      </p>
      {progress !== undefined && (
        <Progress
          aria-label={translator.__('update_progress_label')}
          value={progress ?? 100}
          striped={progress === null}
          animated={progress === null}
        />
      )}
      {(action || whatsInIt || check !== 'hidden') && (
        <div className={styles.buttons}>
          {action && (
            <Tooltip label={translator.__('update_restart_held_hint')} disabled={!action.isHeld}>
              {/* `disabled` is not used, because a disabled button gets no pointer events and would not show the tooltip. */}
              <Button
                size="xs"
                loading={action.isBusy}
                data-disabled={action.isHeld || undefined}
                aria-disabled={action.isHeld}
                onClick={() => action.isHeld || dispatch(operations[action.operation]())}
              >
                {action.text}
              </Button>
            </Tooltip>
          )}
          {whatsInIt && (
            <Button size="xs" variant="default" onClick={() => dispatch(openWhatsNew(whatsInIt))}>
              {translator.__('update_whats_in_it')}
            </Button>
          )}
          {check !== 'hidden' && (
            <Button
              size="xs"
              variant="default"
              disabled={check === 'disabled'}
              onClick={() => dispatch(requestUpdateCheck())}
            >
              {translator.__('update_check_now')}
            </Button>
          )}
        </div>
      )}
      {lastChecked && <p className={styles.muted}>{lastChecked}</p>}
    </section>
  );
}

export function AboutTab({ fullName }: { fullName: string }) {
  // Undefined until a status is known. The badge is then left out, while the name is shown anyway.
  const channel = useSelector(selectUpdateStatus)?.channel;
  return (
    <div className={styles.about}>
      <h3>{translator.__('about_word')}</h3>
      <MakerWordmark height={48} />
      <p className={styles.name}>
        <span>{fullName}</span>
        {channel && (
          <Badge variant="light" color="gray">
            {translator.__(channelKeys[channel])}
          </Badge>
        )}
      </p>
      <UpdatesSection />
    </div>
  );
}
