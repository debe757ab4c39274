/*
 * Describes the `zozuri` namespace as a table that `buildNamespace` turns into the page's API,
 * with `zozuriFallbacks` as its fallbacks. Entries made with `request` and `message` go from the
 * page to the host, and those made with `event` and `signal` bring the host's events to the page.
 * Where an entry has a second function, it brings the page's argument into the expected form
 * before sending.
 */
import { type ZozuriNamespace, zozuriFallbacks } from '../common/bridgeFallbacks';
import { isRecord } from '../common/isRecord';
import { buildNamespace, event, message, request, signal } from './buildNamespace';
import { asText } from './messageValues';

/**
 * Replaces only null and undefined. Other values, even 0 or an empty string, pass unchanged.
 */
const recordOrEmpty = (value: unknown) => value ?? {};

/**
 * Reduces the page's reply to exactly `id` and `ok`, whatever the page returned. A reply of { id:
 * 5, ok: 'yes' } becomes { id: '', ok: false }, because a wrong type counts as missing and only a
 * real `true` is a success.
 */
function lineReply(reply: unknown) {
  const { id, ok }: Record<string, unknown> = isRecord(reply) ? reply : {};
  return { id: typeof id === 'string' ? id : '', ok: ok === true };
}

export const zozuriNamespace = buildNamespace<ZozuriNamespace>('zozuri', zozuriFallbacks, {
  start: request('zozuri:start', recordOrEmpty),
  stop: request('zozuri:stop'),
  getCallState: request('zozuri:getCallState'),
  getCaptureState: request('zozuri:getCaptureState'),
  retryTranscription: request('zozuri:capture-retry-transcription'),
  getCaptureReadiness: request('zozuri:capture-readiness'),
  requestMicrophoneAccess: request('zozuri:request-microphone'),
  ensureModel: request('zozuri:ensureModel'),

  notifyUserLoggedIn: message('zozuri:userLoggedIn'),
  notifyUserLoggedOut: message('zozuri:userLoggedOut'),
  startCapture: message('zozuri:capture-start'),
  pauseCapture: message('zozuri:capture-pause'),
  resumeCapture: message('zozuri:capture-resume'),
  finishCapture: message('zozuri:capture-finish'),
  answerCaptureQuestion: message('zozuri:capture-answer', (stop) => ({ stop: stop === true })),
  dismissSecondCall: message('zozuri:capture-dismiss-second-call'),
  endCaptureSession: message('zozuri:capture-end-session'),
  promptForMeeting: message('zozuri:prompt-meeting', recordOrEmpty),
  replyCaptureAddLine: message('zozuri:capture-line-added', lineReply),
  tellNoteShown: message('zozuri:capture-note-shown', (isShown) => isShown === true),
  openCaptureSettings: message('zozuri:open-capture-settings', asText),

  onCaptureState: event('zozuri:capture-state'),
  onCaptureLevels: event('zozuri:capture-levels'),
  onCaptureSurface: event('zozuri:capture-surface'),
  onCaptureHint: event('zozuri:capture-hint'),
  onCaptureFocus: signal('zozuri:capture-focus'),
  onCaptureEngine: event('zozuri:capture-engine'),
  onCaptureAddLine: event('zozuri:capture-add-line'),
  onModelStatus: event('zozuri:model-status'),
  onModelProgress: event('zozuri:model-progress'),
  onCallSignalUpdate: event('zozuri:callSignalUpdate'),
  onTranscript: event('zozuri:transcript'),
  onCaptureStart: signal('zozuri:captureStart'),
  onCaptureStop: signal('zozuri:captureStop'),
  onHealth: event('zozuri:health'),
  onSubmitMeeting: event('zozuri:submit-meeting'),
  onToastDismissed: signal('zozuri:toastDismissed'),
});
