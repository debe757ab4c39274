/*
 * Checks the diagnostics on any system by passing the platform as an argument instead of relying
 * on the real one. The parsing functions are also tested directly with sample reports and
 * versions.
 */
import { expect, test, vi } from 'vitest';
import { developmentDiagnostics, findAppBundle, parseCodeSignature } from './developmentDiagnostics';
import { isUnreliable, launchDiagnostics } from './launchDiagnostics';
import { runTool } from './runTool';

// launchDiagnostics calls `getName`, so it is added to the fake app.
vi.mock('electron', async () => {
  const fake = await import('../../testing/fakeElectron');
  return { ...fake, app: Object.assign(fake.app, { getName: () => 'Client' }) };
});

test('on Linux, the diagnostics contain the running program, but no details that exist only on macOS', async () => {
  expect(await launchDiagnostics('linux')).toMatchObject({
    execPath: process.execPath,
    parentCommand: null,
    screenMediaAccessStatus: 'granted',
    macOSProductVersion: null,
    macOSScreenCaptureDevUnreliable: false,
  });
  expect(await developmentDiagnostics('linux')).toBeNull();
});

test('the diagnostics work without the tools of macOS, and a path with spaces and quotes reaches a tool as one argument', async () => {
  const bundle = '/Users/a/My "$HOME".app';
  // No such bundle exists, so the tools give no result and each field falls back to null or false.
  expect(await developmentDiagnostics('darwin', `${bundle}/Contents/MacOS/Client`)).toMatchObject({
    appBundlePath: bundle,
    bundleIdentifier: null,
    teamIdentifier: null,
    isAdhocSigned: false,
    hasQuarantine: false,
  });
  expect(findAppBundle('/usr/bin/client')).toBeNull();
  // A shell would expand $HOME and drop the quotes, so an unchanged echo shows that none is
  // involved.
  expect(await runTool('/bin/echo', [bundle])).toBe(bundle);
  expect(await runTool('/bin/sleep', ['5'], { timeout: 50 })).toBeNull();
});

// In the second report, CodeDirectory is not on the first line, and the team has a trailing space
// that must be trimmed.
test.each([
  ['CodeDirectory v=20400 size=1 flags=0x2(adhoc) hashes=1\nTeamIdentifier=not set', true, null],
  ['Executable=/a\nCodeDirectory v=1 flags=0x10000(runtime) h\nTeamIdentifier=AB12CD \n', false, 'AB12CD'],
  ['', false, null],
])('the codesign report %j shows how a program is signed', (report, isAdhocSigned, teamIdentifier) => {
  expect(parseCodeSignature(report)).toMatchObject({ isAdhocSigned, teamIdentifier });
});

// "26.0.1" gives 26, which reaches the limit. "beta" gives NaN, for which the comparison is false.
test.each([
  ['26.0.1', true],
  ['15.5', false],
  ['beta', false],
  [null, false],
])('on macOS %s, development builds may lose their access to the screen: %s', (version, expected) =>
  expect(isUnreliable(version)).toBe(expected),
);
