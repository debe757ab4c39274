/*
 * Requests the branding theme and takes the `theme` member out of the answer. The shape is
 * checked, but not enforced.
 */
import { z } from 'zod';
import { log } from '../foundation/log/log';
import type { ServerTheme } from '../foundation/theme/themeApply';
import { apiEndpoints } from './apiEndpoints';
import { brandingThemeSchema } from './apiSchemas/desktop';
import { transactions } from './transactions';

export function themeFromAnswer(response: unknown): ServerTheme | undefined {
  if (!response) return undefined;
  const checked = brandingThemeSchema.safeParse(response);
  if (!checked.success) {
    log.warn('[brandingService/validate]', 'getTheme response shape mismatch', z.prettifyError(checked.error));
  }
  // A mismatch is only logged. The unparsed answer is then used, so a theme with an unexpected
  // shape still reaches the caller.
  return ((checked.success ? checked.data : response) as { theme?: ServerTheme }).theme;
}

export const getTheme = async (token: string | null): Promise<ServerTheme | undefined> =>
  themeFromAnswer(await transactions.getRequest(apiEndpoints.brandingV1.theme, token));
