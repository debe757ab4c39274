import type { WebPreferences } from 'electron';
import { HOST_FACTS_ARGUMENT } from '../../common/bridgeServices';
import { mainBridgePath } from '../startup/hostPaths';
import { readHostFacts } from './readHostFacts';

export type PageBridge = Pick<WebPreferences, 'preload' | 'additionalArguments'>;

/**
 * The preload script and the facts about the computer, for every window that shows the main page. The facts are
 * URL-encoded, because some systems remove quotes from the command line.
 */
export const mainBridge = (): PageBridge => ({
  preload: mainBridgePath(),
  additionalArguments: [HOST_FACTS_ARGUMENT + encodeURIComponent(JSON.stringify(readHostFacts()))],
});
