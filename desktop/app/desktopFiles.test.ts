/*
 * Checks what the app writes to and reads from the user's folders: desktop entries, login items,
 * link handlers, trash and languages. Before each test, the environment variables are pointed at a
 * new temporary home. The imported `app` is shared by the tests, but it looks these variables up
 * on each call, so it follows the change. Some tests also run `xdg-mime` or a substitute for
 * `xdg-open`, which inherit the same variables.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { app } from './app';
import { desktopEntry } from './desktopEntry';
import { preferredLanguages, systemLocale } from './locale';
import { shell } from './shell';

let home = '';
/**
 * A function, because `home` changes before each test.
 */
const inHome = (...parts: string[]) => join(home, ...parts);

beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'home-'));
  vi.stubEnv('HOME', home);
  vi.stubEnv('XDG_CONFIG_HOME', inHome('.config'));
  vi.stubEnv('XDG_DATA_HOME', inHome('.local/share'));
});
afterEach(() => {
  // Also restores `PATH`, which one test changes.
  vi.unstubAllEnvs();
});

it('finds the user’s folders under their translated names', () => {
  mkdirSync(inHome('.config'));
  writeFileSync(inHome('.config/user-dirs.dirs'), 'XDG_DOWNLOAD_DIR="$HOME/Téléchargements"\n');
  // Only the download folder has a line in the file, so the music folder falls back to its English
  // name.
  expect([app.getPath('downloads'), app.getPath('music')]).toEqual([inHome('Téléchargements'), inHome('Music')]);
  expect(app.getPath('userData')).toBe(inHome('.config', app.getName()));
  expect(() => app.getPath('nowhere')).toThrow('nowhere');
  // The path is rejected before it is stored, so later tests still get the usual `userData`
  // folder.
  expect(() => app.setPath('userData', 'relative')).toThrow('absolute');
});

it('starts the app at login until the user turns this off', () => {
  const opens = () => app.getLoginItemSettings().openAtLogin;
  expect(opens()).toBe(false);
  app.setLoginItemSettings({ openAtLogin: true, args: ['--quiet'] });
  const [name = ''] = readdirSync(inHome('.config/autostart'));
  const file = inHome('.config/autostart', name);
  expect([opens(), readFileSync(file, 'utf8').includes(' --quiet')]).toEqual([true, true]);
  // In an autostart entry, `Hidden=true` turns the entry off although the file still exists.
  writeFileSync(file, `${readFileSync(file, 'utf8')}Hidden=true\n`);
  expect(opens()).toBe(false);
  app.setLoginItemSettings({ openAtLogin: false });
  expect(readdirSync(inHome('.config/autostart'))).toEqual([]);
});

it('quotes a command so that the desktop runs it with the same arguments', () => {
  const values = ['/opt/my app/run', 'a"b', 'c\\d', '$HOME `x` 100%', '%u'];
  const exec = /^Exec=(.*)$/m.exec(desktopEntry('Two\nlines', values))?.[1] ?? '';
  // The command was escaped twice: inside the quotes, and then for the `.desktop` file.
  const command = exec.replace(/\\\\/g, '\\').replace(/%%/g, '%');
  // Undoes the escaping inside the quotes. For example, `c\d` has four backslashes in the file,
  // two in `command` and one here. Parts without quotes, such as `%u`, match `\S+` and stay as
  // they are.
  const parts = [...command.matchAll(/"((?:\\.|[^"\\])*)"|\S+/g)].map(
    ([all, quoted]) => quoted?.replace(/\\(.)/g, '$1') ?? all,
  );
  expect(parts).toEqual(values);
  // A line break in the name would otherwise start a new line in the entry.
  expect(desktopEntry('Two\nlines', [])).toContain('Name=Two lines\n');
});

it('makes the app the default program for its links, which `xdg-mime` confirms', () => {
  const [first, second] = ['test-one', 'test-two'];
  expect(app.isDefaultProtocolClient(first)).toBe(false);
  expect([app.setAsDefaultProtocolClient(first), app.setAsDefaultProtocolClient(second)]).toEqual([true, true]);
  // Checks the first scheme again after the second was set. Each scheme has its own entry file, so
  // neither replaces the other.
  expect([app.isDefaultProtocolClient(first), app.isDefaultProtocolClient(second)]).toEqual([true, true]);
  const entry = execFileSync('xdg-mime', ['query', 'default', `x-scheme-handler/${first}`], {
    encoding: 'utf8',
  }).trim();
  // The placeholder must stay unquoted at the end of the command, where the desktop inserts the
  // link.
  expect(readFileSync(inHome('.local/share/applications', entry), 'utf8')).toMatch(/^Exec=.* %u$/m);
});

it('moves files to the trash under unique names, and stores their original paths', async () => {
  for (const text of ['first', 'second']) {
    // Creates the file again at the same path, because the previous round has moved it to the
    // trash.
    writeFileSync(inHome('a #1.txt'), text);
    await shell.trashItem(inHome('a #1.txt'));
  }
  await expect(shell.trashItem(inHome('missing'))).rejects.toThrow('ENOENT');
  const trash = inHome('.local/share/Trash');
  expect(readdirSync(join(trash, 'info'))).toEqual(['a #1.txt.2.trashinfo', 'a #1.txt.trashinfo']);
  expect(readFileSync(join(trash, 'files/a #1.txt.2'), 'utf8')).toBe('second');
  // The stored path is percent-encoded, with the space as `%20` and `#` as `%23`, but its slashes
  // are kept.
  expect(readFileSync(join(trash, 'info/a #1.txt.trashinfo'), 'utf8')).toContain(`Path=${home}/a%20%231.txt\n`);
});

it('opens links and files whose addresses contain special characters', async () => {
  mkdirSync(inHome('bin'));
  // This substitute stores its first argument and fails only for `x:refused`, because the last
  // test sets the exit status of the script.
  writeFileSync(inHome('bin/xdg-open'), `#!/bin/sh\nprintf %s "$1" > "${home}/opened"\n[ "$1" != x:refused ]`, {
    mode: 0o755,
  });
  // The substitute's folder comes first, so it is found before an installed `xdg-open`.
  vi.stubEnv('PATH', `${inHome('bin')}:${process.env.PATH}`);
  // A shell would interpret several of these characters. The address must arrive unchanged as one
  // argument.
  const address = 'https://example.org/?a=1&b=$(touch x);"';
  await shell.openExternal(address);
  expect(readFileSync(inHome('opened'), 'utf8')).toBe(address);
  await expect(shell.openExternal('x:refused')).rejects.toThrow();
  // Without this check, `xdg-open` could take the text for an option.
  await expect(shell.openExternal('--version')).rejects.toThrow('Invalid URL');
  expect(await shell.openPath(inHome('-v'))).toBe('');
});

it('returns the user’s preferred languages', () => {
  // `LANGUAGE` takes precedence over `LANG` and can list several languages.
  expect(preferredLanguages({ LANGUAGE: 'de:en_GB', LANG: 'fr_FR.UTF-8' })).toEqual(['de', 'en-GB']);
  // The encoding and the modifier after `@` are dropped.
  expect(preferredLanguages({ LANG: 'sr_RS.UTF-8@latin' })).toEqual(['sr-RS']);
  // `C` names no language, so the system locale is used.
  expect(preferredLanguages({ LANG: 'C.UTF-8' })).toEqual([systemLocale()]);
});
