/*
 * Builds the functions through which the page controls audio capture in the host. `buildNamespace`
 * pairs a channel with the fallback of the same name, which answers when a call can't be sent.
 */
import type { AudioCaptureNamespace } from '../common/bridgeApi';
import { buildNamespace, event, message, passUnchanged, request } from './buildNamespace';

const noSubscription = () => () => {};

/**
 * The answers have the shape of real ones and say that nothing is supported, permitted or started,
 * so callers need no special case.
 */
const fallbacks: AudioCaptureNamespace = {
  getStatus: async () => ({
    supported: false,
    permission: 'unsupported',
    meetingDetected: false,
    detectedApp: null,
  }),
  requestPermission: async () => 'denied',
  start: async () => ({ ok: false }),
  stop: async () => ({ ok: false, durationSec: 0 }),
  openLiveNote: () => {},
  onMeetingDetected: noSubscription,
  onLevel: noSubscription,
  onError: noSubscription,
};

/**
 * `getStatus` and `stop` have no `passUnchanged`, so a value passed to them never reaches the
 * host.
 */
export const audioCaptureNamespace = buildNamespace<AudioCaptureNamespace>('audioCapture', fallbacks, {
  getStatus: request('audioCapture:getStatus'),
  requestPermission: request('audioCapture:requestPermission', passUnchanged),
  start: request('audioCapture:start', passUnchanged),
  stop: request('audioCapture:stop'),
  openLiveNote: message('audioCapture:openLiveNote', passUnchanged),
  onMeetingDetected: event('audioCapture:meetingDetected'),
  onLevel: event('audioCapture:level'),
  onError: event('audioCapture:error'),
});
