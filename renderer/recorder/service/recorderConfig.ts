/*
 * Loads the recorder's configuration and reduces it to a `RecorderConfig`. A malformed response is
 * logged and gives undefined, a failure that `isAppClosed` recognizes gives `disabledRecorder`,
 * and another failure is thrown as a `RecorderApiError`. Callers therefore have to tell undefined,
 * which says nothing about the user's access, from a configuration that is disabled.
 */
import { z } from 'zod';
import { log } from '../../foundation/log/log';
import { recorderConfigSchema } from '../../server/apiSchemas/recorder';
import { safeParseResponse } from '../../server/apiSchemas/schemaParts';
import { recorderV1 } from '../../server/endpoints/recorderV1';
import { isAppClosed } from '../../server/isMissingOrForbidden';
import { transactions } from '../../server/transactions';
import { toRecorderApiError } from './RecorderApiError';
import type { RecorderConfig } from './recorderRecords';
import type { Token } from './recorderRequest';

export const disabledRecorder: RecorderConfig = {
  enabled: false,
  settings: null,
  preferences: null,
  capabilities: null,
};

/** Undefined when the response is invalid. */
export function parseRecorderConfig(response: unknown): RecorderConfig | undefined {
  const checked = safeParseResponse(recorderConfigSchema, response);
  if (!checked.success) {
    log.warn('[recorderService/getConfig]', 'response shape mismatch', z.prettifyError(checked.error));
    return undefined;
  }
  const { enabled, settings, preferences, capabilities } = checked.data.recorder;
  // Only true enables the recorder; a missing value gives false. Missing preferences and
  // capabilities become null, so that callers have one empty value to check.
  return { enabled: enabled === true, settings, preferences: preferences ?? null, capabilities: capabilities ?? null };
}

/** Returns `disabledRecorder` when the user can't use the recorder, because that isn't an error. */
export async function getConfig(token: Token): Promise<RecorderConfig | undefined> {
  try {
    return parseRecorderConfig(
      await transactions.getRequest(recorderV1.config, token, null, { preserveHttpStatus: true }),
    );
  } catch (failure) {
    // Must come before the conversion, because `isAppClosed` examines the original failure.
    if (isAppClosed(failure)) return disabledRecorder;
    throw toRecorderApiError(failure, 'getConfig');
  }
}
