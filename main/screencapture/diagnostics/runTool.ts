import { execFile } from 'node:child_process';

interface Options {
  /** Milliseconds. 0 means no limit. */
  timeout?: number;
  /** Also returns stderr, where some tools write their report. */
  withErrorOutput?: boolean;
}

/**
 * Returns the trimmed output of a system tool. Null when there is no output, or when the tool fails or takes too long.
 */
export function runTool(
  path: string,
  args: readonly string[],
  { timeout = 0, withErrorOutput = false }: Options = {},
): Promise<string | null> {
  return new Promise((resolve) => {
    execFile(path, args, { encoding: 'utf8', timeout, windowsHide: true }, (error, output, errorOutput) => {
      const text = (withErrorOutput ? output + errorOutput : output).trim();
      resolve(error || text === '' ? null : text);
    });
  });
}

/** Timeout in milliseconds for tools that normally finish at once. */
export const TOOL_LIMIT = 1500;
