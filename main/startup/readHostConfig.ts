import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parse } from 'dotenv';
import { currentEditionKey, editions } from '../../common/editions';
import { hostFolder } from './hostPaths';
import { hostState } from './hostState';

export const APP_DATA_FOLDER = 'VuzirOdez Desktop';
export const PRIVILEGED_SCHEME = 'zazizivirudivova';
/** Windows uses this ID to group taskbar buttons and to identify the sender of a notification. */
export const APP_USER_MODEL_ID: string = import.meta.env.VITE_APP_USER_MODEL_ID || 'VuzirOdez.Desktop';

/**
 * Copies the variables of the environment file into `process.env`. Variables that are already set keep their value, so
 * that a single run can use other settings. Throws when the file is missing.
 */
export function readEnvironmentFile(file = join(hostFolder, '.env')): void {
  for (const [name, value] of Object.entries(parse(readFileSync(file)))) process.env[name] ??= value;
}

export function readHostConfig(): void {
  const { BRANDKEY = '', ZEDER = '', KVUPDATE, TENANT_DOMAIN = '' } = process.env;
  hostState.brand = (Object.hasOwn(editions, BRANDKEY) ? editions[BRANDKEY] : editions[currentEditionKey]) ?? null;
  hostState.buildEnv = ZEDER;
  hostState.autoUpdateEnabled = KVUPDATE === 'Y';
  hostState.prefilledDomain = TENANT_DOMAIN;
}
