/*
 * Lists the open windows once on mount and lets the user pick one to capture. The picker holds the
 * list and the chosen ID, and each `WindowButton` reports selection and confirmation back to it. A
 * window can be confirmed with the Capture button, a double click or a second key press. While the
 * list is loading or empty, `NoWindows` takes its place.
 */
import { Button } from '@mantine/core';
import { AppWindow } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { WindowSourceInfo } from '../common/captureRecords';
import { Icon } from '../renderer/foundation/controls/Icon';
import { Spinner } from '../renderer/foundation/controls/Spinner';
import { translator } from '../renderer/foundation/text/translator';
import styles from './CaptureDialog.module.css';

interface WindowPickerProps {
  listWindows: () => Promise<WindowSourceInfo[]>;
  onConfirm: (windowId: string) => void;
  onCancel: () => void;
}

export function WindowPicker({ listWindows, onConfirm, onCancel }: WindowPickerProps) {
  /** Null while the windows are being listed. */
  const [windows, setWindows] = useState<WindowSourceInfo[] | null>(null);
  // Holds the ID of the selected window. The Capture button stays disabled while this is null.
  const [chosen, setChosen] = useState<string | null>(null);

  useEffect(() => {
    // The cleanup sets this to false, so that a list arriving after unmounting, or after
    // `listWindows` has changed, is ignored. The effect depends on `listWindows`, so the parent
    // must pass a stable function: an inline one would list the windows again each time the parent
    // renders.
    let isWanted = true;
    listWindows()
      .catch((error) => {
        console.error('[capture-dialog] listWindows failed', error);
        // A failure counts as an empty list. Otherwise `windows` would stay null and the spinner
        // would never stop.
        return [];
      })
      .then((found) => {
        if (isWanted) setWindows(found);
      });
    return () => {
      isWanted = false;
    };
  }, [listWindows]);

  return (
    <main className={styles.dialog}>
      <div className={styles.content}>
        {windows?.length ? (
          // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out as a grid that scrolls
          <div className={styles.windows} role="group" aria-label={translator.__('capture_dialog_windows')}>
            {windows.map((source) => (
              <WindowButton
                key={source.id}
                source={source}
                isChosen={source.id === chosen}
                onChoose={() => setChosen(source.id)}
                onConfirm={() => onConfirm(source.id)}
              />
            ))}
          </div>
        ) : (
          <NoWindows isLoading={!windows} />
        )}
      </div>
      <footer className={styles.actions}>
        <Button variant="default" onClick={onCancel}>
          {translator.__('capture_dialog_cancel')}
        </Button>
        <Button disabled={!chosen} onClick={() => chosen && onConfirm(chosen)}>
          {translator.__('capture_dialog_capture')}
        </Button>
      </footer>
    </main>
  );
}

interface WindowButtonProps {
  source: WindowSourceInfo;
  isChosen: boolean;
  onChoose: () => void;
  onConfirm: () => void;
}

/**
 * A click from the keyboard has a `detail` of 0, while mouse clicks count from 1. So a slow second
 * mouse click on a selected window only selects it again, and the mouse needs a real double click
 * to confirm. A double click confirms this button's own window, whichever one was selected before.
 */
function WindowButton({ source, isChosen, onChoose, onConfirm }: WindowButtonProps) {
  const { name, thumbnailDataUrl, appIconDataUrl } = source;
  return (
    <button
      type="button"
      className={styles.window}
      aria-pressed={isChosen}
      title={name}
      // With the keyboard, a second press of Enter or Space confirms the selected window. Holding Enter must not count
      // as a second press.
      onClick={({ detail }) => (isChosen && detail === 0 ? onConfirm() : onChoose())}
      onKeyDown={(event) => event.key === 'Enter' && event.repeat && event.preventDefault()}
      onDoubleClick={onConfirm}
    >
      <span className={styles.still}>
        {thumbnailDataUrl ? <img src={thumbnailDataUrl} alt="" /> : <Icon icon={AppWindow} size={40} />}
      </span>
      <span className={styles.name}>
        {appIconDataUrl && <img src={appIconDataUrl} alt="" />}
        <span dir="auto">{name}</span>
      </span>
    </button>
  );
}

/**
 * Both states share one `role="status"` element, so screen readers can announce the change from
 * searching to no windows found.
 */
function NoWindows({ isLoading }: { isLoading: boolean }) {
  return (
    <div className={styles.none} role="status">
      {isLoading ? <Spinner size={28} /> : <Icon icon={AppWindow} size={40} />}
      <strong>{translator.__(isLoading ? 'capture_dialog_looking' : 'capture_dialog_no_windows')}</strong>
      {!isLoading && <span>{translator.__('capture_dialog_no_windows_hint')}</span>}
    </div>
  );
}
