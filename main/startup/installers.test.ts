/*
 * Checks that the installer settings match the constants of the host, because both are written
 * separately.
 */
import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import installers from '../../electron-builder';
import { LINK_SCHEMES } from '../links/linkSchemes';
import { APP_DATA_FOLDER, APP_USER_MODEL_ID } from './readHostConfig';

it('has installers with the link scheme, the application ID and the data folder of the host', () => {
  expect(installers.protocols.schemes).toEqual(LINK_SCHEMES);
  expect(installers.appId).toBe(APP_USER_MODEL_ID);
  // The path is relative, so the test must run in the root folder.
  expect(readFileSync('resources/installer.nsh', 'utf8')).toContain(`RMDir /r "$APPDATA\\${APP_DATA_FOLDER}"`);
});
