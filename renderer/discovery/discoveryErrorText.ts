/*
 * Builds the translation key from the error, so `rate_limited` becomes `discovery_rate_limited`.
 */
import { translator } from '../foundation/text/translator';
import type { DiscoveryError } from './discoverySlice';

export const discoveryErrorText = (error: DiscoveryError | null): string | undefined =>
  error ? translator.__(`discovery_${error}`) : undefined;
