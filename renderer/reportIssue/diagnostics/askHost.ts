import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';

/** What the host answers for a report. A report goes out without what can't be had, so a failure is only logged. */
export async function askHost(
  channel: string,
  limits: number | readonly number[] | undefined,
  tag: string,
  failure: string,
) {
  try {
    const answer = await platform.ipc.invoke(channel, ...(limits === undefined ? [] : [limits].flat()));
    return typeof answer === 'object' ? (answer as Record<string, unknown> | null) : null;
  } catch (error) {
    log.error(`[ReportIssue/${tag}]`, failure, error);
    return null;
  }
}

/** The bytes of a file in an answer, when there are any. */
export function bytesOf(answer: Record<string, unknown> | null): Uint8Array<ArrayBuffer> | null {
  const data = answer?.data;
  return data instanceof Uint8Array && data.length > 0 ? (data as Uint8Array<ArrayBuffer>) : null;
}
