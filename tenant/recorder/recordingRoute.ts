import type { ZodType, z } from 'zod';
import { type Route, type Rules, route, type SignedInCall } from '../http/route';
import { findRecording, type Recording } from './recordings';

export interface RecordingCall<Query = unknown, Body = unknown> extends SignedInCall<Query, Body> {
  recording: Recording;
}

/**
 * Adds an endpoint below the path of a recording, for example "POST /comments". Only people who can open the recording
 * can use the endpoint.
 */
export function recordingRoute<Query extends ZodType, Body extends ZodType>(
  line: string,
  rules: Rules<Query, Body>,
  handler: (call: RecordingCall<z.output<Query>, z.output<Body>>) => unknown,
): Route {
  const [method, path = ''] = line.split(' ');
  return route(`${method} /api/v1/recorder/recordings/:recording${path}`, rules, (call) =>
    handler({ ...call, recording: findRecording(call.company, call.params.recording, call.me) }),
  );
}
