/*
 * Draws the capture dialog into its side window and keeps the dark theme class on the page body in
 * step with the app theme. Without the `captureDialog` bridge, nothing is drawn or subscribed.
 */
import '@mantine/core/styles.layer.css';
import type { SideWindowBridges } from '../common/sideWindowBridges';
import { drawSidePage } from '../renderer/foundation/sideWindows/drawSidePage';
import { DARK_CLASS } from '../renderer/foundation/theme/popupTheme';
import { CaptureDialog } from './CaptureDialog';

const { captureDialog, appTheme } = window as Partial<SideWindowBridges>;
const showDark = (dark: boolean) => document.body.classList.toggle(DARK_CLASS, dark);

if (captureDialog) {
  void drawSidePage('capture-dialog-root', <CaptureDialog bridge={captureDialog} />);
  appTheme?.onChanged(showDark);
  // Asked after `onChanged` is subscribed, so a theme change that happens while this request is
  // pending still arrives.
  appTheme?.isDark().then(showDark, (error) => console.error('[capture-dialog] isDark failed', error));
}
