import { execFile } from 'node:child_process';

interface Options {
  /** In milliseconds; none lets the tool run on. */
  timeout?: number;
  /** Some tools write their report there. */
  withErrorOutput?: boolean;
}

/** What a program of the system says, trimmed; null when it says nothing, fails or takes too long. */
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

/** For tools that answer at once or not at all. */
export const TOOL_LIMIT = 1500;
