import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parse } from 'dotenv';
import { currentEditionKey, editions } from '../../common/editions';
import { hostFolder } from './hostPaths';
import { hostState } from './hostState';

export const APP_DATA_FOLDER = 'VuzirOdez Desktop';
export const PRIVILEGED_SCHEME = 'zazizivirudivova';
/** By this id Windows groups the taskbar buttons and finds the sender of a notification. */
export const APP_USER_MODEL_ID: string = import.meta.env.VITE_APP_USER_MODEL_ID || 'VuzirOdez.Desktop';

/**
 * Reads the installation's environment file into the process environment. A variable that is already set wins, so that a
 * single run can differ from the installation. A missing file is a broken installation and stops the start.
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
