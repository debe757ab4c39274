/*
 * Tells the user that keyboard shortcuts have changed and lets them keep the new keys or return to
 * the old ones. A selector holds the notice back until nothing competes with it and the enabled
 * features are known. The inner component then computes the changed shortcuts once for these
 * features and lists the new and the old keys. Each button dispatches a decision, and if there is
 * nothing to list, the new keys are kept without asking.
 */
import { Button } from '@mantine/core';
import { useEffect, useMemo } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { formatAcceleratorLabel } from '../../common/accelerators';
import type { AppDispatch, RootState } from '../foundation/store/store';
import { fillTemplate } from '../foundation/text/fillTemplate';
import { translator } from '../foundation/text/translator';
import { getLocalPref } from '../preferences/localPref';
import { selectShortcutFeatureGates } from '../screencapture/requests/clipsSlice';
import styles from './updates.module.css';
import { keepNewKeys, keepOldKeys, windowsKeysChangeRows } from './windowsKeysChange';

/**
 * True when the notice is pending and can be shown. The preferences, the release notes and the notice about an update
 * must be closed. It must also be known which features are enabled, because only their shortcuts are listed.
 */
const selectIsReady = ({ clips, appUpdate: { whatsNew }, modals, recorder, aiNotepad }: RootState) =>
  clips.windowsKeysChangePending &&
  !whatsNew.updatedTo &&
  !whatsNew.open &&
  !modals.settingsPreferenceModal.isOpenPreferenceModal &&
  recorder?.featureEnabled != null &&
  aiNotepad?.featureEnabled != null;

function Notice() {
  const dispatch = useDispatch<AppDispatch>();
  // Compares the two values instead of the object, so a new object with the same values causes no
  // new render.
  const { recorder, notepad } = useSelector(
    selectShortcutFeatureGates,
    (a, b) => a.recorder === b.recorder && a.notepad === b.notepad,
  );
  // The shortcuts are read from the local preferences only when the rows are computed, which
  // happens on mounting and when one of the two features is switched.
  const rows = useMemo(
    () => windowsKeysChangeRows(getLocalPref().shortcuts, { recorder, notepad }),
    [recorder, notepad],
  );
  const hasRows = rows.length > 0;
  // With no rows, there is no choice to make, so the change is settled as if the user had kept the
  // new keys. This is done in an effect because a component must not dispatch while rendering.
  useEffect(() => {
    if (!hasRows) dispatch(keepNewKeys());
  }, [hasRows, dispatch]);

  // Must stay below the hooks, because React needs the same hooks in the same order at each
  // render.
  if (!hasRows) return null;
  return (
    <section className={`${styles.notice} ${styles.keysNotice}`} role="status">
      <h2>{translator.__('windows_keys_changed_title')}</h2>
      <p>{translator.__('windows_keys_changed_text')}</p>
      <ul>
        {rows.map(({ id, labelKey, now, before }) => (
          <li key={id}>
            <span>{translator.__(labelKey)}</span>
            <strong>{now ? formatAcceleratorLabel(now) : translator.__('shortcut_not_set')}</strong>
            <span className={styles.muted}>
              {fillTemplate('windows_keys_changed_was', { keys: formatAcceleratorLabel(before) })}
            </span>
          </li>
        ))}
      </ul>
      <div className={styles.buttons}>
        <Button size="xs" variant="subtle" onClick={() => dispatch(keepOldKeys(rows))}>
          {translator.__('windows_keys_changed_keep_old')}
        </Button>
        <Button size="xs" onClick={() => dispatch(keepNewKeys())}>
          {translator.__('windows_keys_changed_keep_new')}
        </Button>
      </div>
    </section>
  );
}

/**
 * `Notice` is mounted only once the selector is true. Its rows are therefore never computed while
 * it is still unknown whether a feature is enabled.
 */
export const WindowsKeysChangedNotice = () => useSelector(selectIsReady) && <Notice />;
