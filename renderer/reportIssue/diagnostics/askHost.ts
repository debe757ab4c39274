import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';

/** Requests data from the host. Returns null after an error, so that the report can be sent without this data. */
export async function askHost(
  channel: string,
  limits: number | readonly number[] | undefined,
  tag: string,
  failure: string,
) {
  try {
    const response = await platform.ipc.invoke(channel, ...(limits === undefined ? [] : [limits].flat()));
    return typeof response === 'object' ? (response as Record<string, unknown> | null) : null;
  } catch (error) {
    log.error(`[ReportIssue/${tag}]`, failure, error);
    return null;
  }
}

/** Returns the content of a file from the host's response. Null when the response contains no file. */
export function bytesOf(response: Record<string, unknown> | null): Uint8Array<ArrayBuffer> | null {
  const data = response?.data;
  return data instanceof Uint8Array && data.length > 0 ? (data as Uint8Array<ArrayBuffer>) : null;
}
