/*
 * Lets pages request the two diagnostics reports, which are gathered anew for each request.
 */
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import { handleCapture, noPayload } from '../captureHost';
import { developmentDiagnostics } from './developmentDiagnostics';
import { launchDiagnostics } from './launchDiagnostics';

export function installDiagnosticsHandlers(): void {
  // The arrow function drops the payload, which handleCapture would otherwise pass as the
  // platform.
  handleCapture(channels.captureLaunchDiagnostics, noPayload, '', () => launchDiagnostics());
  handleCapture(channels.captureDevShellDiagnostics, noPayload, '', () => developmentDiagnostics());
}
