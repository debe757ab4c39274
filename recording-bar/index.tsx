import type { SideWindowBridges } from '../common/sideWindowBridges';
import { drawSidePage } from '../renderer/foundation/sideWindows/drawSidePage';
import { RecordingBar } from './RecordingBar';

/** Used when the page runs in a browser, without the host. The bar then controls no recording. */
const withoutHost: SideWindowBridges['recordingBar'] = {
  sendPause() {},
  sendResume() {},
  sendStop() {},
  sendCancelConfirmed() {},
  onClose: () => () => {},
  onStateChange: () => () => {},
  onMicLevel: () => () => {},
};

const { recordingBar = withoutHost } = window as Partial<SideWindowBridges>;
void drawSidePage('recording-bar-root', <RecordingBar bridge={recordingBar} />);
