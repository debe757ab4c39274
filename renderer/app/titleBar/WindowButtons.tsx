/*
 * Draws the window's close, minimize and maximize buttons in a macOS and a Windows style. A click
 * only sends a message over IPC; the page doesn't change the window itself. On Windows, news comes
 * back the other way: 'maximize' and 'unmaximize' messages switch the middle button between its
 * two looks.
 */
import { type ComponentProps, useEffect, useState } from 'react';
import { platform } from '../../foundation/platform/platform';
import { translator } from '../../foundation/text/translator';
import styles from './TitleBar.module.css';

const close = () => platform.ipc.send('window-close-button-click');
const minimize = () => platform.ipc.send('window-minimize-button-click');
/**
 * The same message goes out whether the button reads "Maximize" or "Restore", so the receiver has
 * to tell the two cases apart.
 */
const maximize = () => platform.ipc.send('window-maximize-button-click');

/** Leaves the focus where it is. If it moved to this button, the next Enter would press the button again. */
const WindowButton = (props: ComponentProps<'button'>) => (
  <button type="button" onMouseDown={(event) => event.preventDefault()} {...props} />
);

export function MacWindowButtons() {
  return (
    <div className={styles.macButtons}>
      <WindowButton className={styles.macClose} aria-label={translator.__('close_word')} onClick={close} />
      <WindowButton className={styles.macMinimize} aria-label="Minimize" onClick={minimize} />
      <WindowButton className={styles.macZoom} aria-label="Zoom" onClick={maximize} />
    </div>
  );
}

/**
 * Follows the window's state through messages rather than through clicks, so a change made without
 * these buttons shows too. The value is false until the first message arrives.
 */
function useIsMaximized(): boolean {
  const [isMaximized, setIsMaximized] = useState(false);
  useEffect(() => {
    // Each `on` call returns a function that ends its subscription. The cleanup calls both, or the
    // listeners would outlive the component.
    const endings = [
      platform.ipc.on('maximize', () => setIsMaximized(true)),
      platform.ipc.on('unmaximize', () => setIsMaximized(false)),
    ];
    return () => {
      for (const end of endings) end();
    };
  }, []);
  return isMaximized;
}

function Glyph({ path }: { path: string }) {
  return (
    <svg width="11" height="11" viewBox="0 0 11 11" fill="none" stroke="currentColor" aria-hidden="true">
      <path d={path} />
    </svg>
  );
}

/**
 * Paths for the 11 by 11 view box of `Glyph`. Coordinates end in .5 so that a line one unit wide
 * fills whole pixels: the stroke at y 5.5 covers 5 to 6.
 */
const glyphs = {
  minimize: 'M0 5.5h11',
  maximize: 'M.5.5h10v10H.5z',
  restore: 'M.5 2.5h8v8h-8zM2.5 2.5v-2h8v8h-2',
  close: 'M0 0l11 11M11 0L0 11',
};

export function WindowsWindowButtons() {
  const isMaximized = useIsMaximized();
  return (
    <div className={styles.windowsButtons}>
      <WindowButton aria-label="Minimize" onClick={minimize}>
        <Glyph path={glyphs.minimize} />
      </WindowButton>
      <WindowButton aria-label={isMaximized ? 'Restore' : 'Maximize'} onClick={maximize}>
        <Glyph path={isMaximized ? glyphs.restore : glyphs.maximize} />
      </WindowButton>
      <WindowButton className={styles.close} aria-label={translator.__('close_word')} onClick={close}>
        <Glyph path={glyphs.close} />
      </WindowButton>
    </div>
  );
}
