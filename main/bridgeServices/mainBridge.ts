import type { WebPreferences } from 'electron';
import { HOST_FACTS_ARGUMENT } from '../../common/bridgeServices';
import { mainBridgePath } from '../startup/hostPaths';
import { readHostFacts } from './readHostFacts';

export type PageBridge = Pick<WebPreferences, 'preload' | 'additionalArguments'>;

/** What connects the main page, in whichever window, with the host. Encoded, since not every system keeps quotes. */
export const mainBridge = (): PageBridge => ({
  preload: mainBridgePath(),
  additionalArguments: [HOST_FACTS_ARGUMENT + encodeURIComponent(JSON.stringify(readHostFacts()))],
});
