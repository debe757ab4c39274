/*
 * Tests the parts of the file dialog that work without its page: the request built from the
 * options, the `FileBrowser` behind the page, the installed dialog programs and the desktop
 * portal. Files are real and lie in a new temporary folder for each test. Dialog programs are
 * replaced by shell scripts in that folder, and the portal by a fake service on a test bus; both
 * record what they were asked. For both routes the tests keep two results apart: null when the
 * route can't be used, and an empty list when the user chose nothing.
 */
import { chmodSync, mkdirSync, mkdtempSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Message, interface as service, Variant } from 'dbus-next';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { showMessageBoxSync } from '../dialogs/showMessageBoxSync';
import { describeWithBus, startTestBus, type TestBus } from '../testing/startTestBus';
import { choosePortalFiles } from './choosePortalFiles';
import { chooseProgramFiles } from './chooseProgramFiles';
import { FileBrowser } from './FileBrowser';
import { openRequest, saveRequest } from './FileRequest';

let folder = '';
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'files-'));
});
// Brings back the real `PATH` and desktop name. Otherwise later tests would look for programs in
// the folder of an earlier one.
afterEach(() => {
  vi.unstubAllEnvs();
});

describe('the options of a file dialog', () => {
  it('a file dialog starts in the folder of the given path, or in the nearest parent folder that exists', () => {
    writeFileSync(join(folder, 'a.txt'), '');
    const startOf = (defaultPath: string) => {
      const { folder: start, name } = openRequest(null, { defaultPath });
      return [start, name];
    };
    expect(startOf(folder)).toEqual([folder, '']);
    expect(startOf(join(folder, 'a.txt'))).toEqual([folder, 'a.txt']);
    // The missing folder "gone" is skipped for the start, but the file name is kept.
    expect(startOf(join(folder, 'gone', 'b.txt'))).toEqual([folder, 'b.txt']);
    expect(saveRequest(null, { defaultPath: 'c.txt' }).name).toBe('c.txt');
  });
});

describe('the file browser', () => {
  // These are functions because `folder` gets its value only when a test starts. `options` comes
  // last, so a test can also override `defaultPath`.
  const browse = (options = {}) => new FileBrowser(openRequest(null, { defaultPath: folder, ...options }));
  const save = (options = {}) => new FileBrowser(saveRequest(null, { defaultPath: folder, ...options }));

  it('lists folders first, and sorts numbers in names by their value, so that "n9" comes before "n10"', async () => {
    for (const name of ['b', 'A']) mkdirSync(join(folder, name));
    for (const name of ['n10', 'n9', '.hidden']) writeFileSync(join(folder, name), 'xy');
    // A link to a folder counts as a folder, so it is listed as "link/". The broken link below
    // must not make the whole listing fail: it appears among the files.
    symlinkSync(join(folder, 'A'), join(folder, 'link'));
    symlinkSync('/nowhere', join(folder, 'lost'));
    const { entries } = await browse().read(folder);
    expect(entries.map(({ name, isFolder }) => (isFolder ? `${name}/` : name))).toEqual([
      'A/',
      'b/',
      'link/',
      '.hidden',
      'lost',
      'n9',
      'n10',
    ]);
    expect(entries.find(({ name }) => name === 'n9')).toMatchObject({ size: 2, isHidden: false });
    expect((await browse().read(join(folder, 'gone'))).problem).toBe('This folder does not exist.');
  });

  it('returns a chosen file, opens a chosen folder, and reports a missing file', async () => {
    mkdirSync(join(folder, 'sub'));
    writeFileSync(join(folder, 'a'), '');
    // When a folder and a file are chosen together, the file is returned and the folder is left
    // out. A folder chosen alone is opened instead. In a dialog for folders, an empty choice means
    // the current folder.
    expect(await browse().choose(folder, ['sub', 'a'], 0)).toEqual({ kind: 'done', paths: [join(folder, 'a')] });
    expect(await browse().choose(folder, ['sub'], 0)).toEqual({ kind: 'folder', path: join(folder, 'sub') });
    expect(await browse().choose(folder, ['b'], 0)).toEqual({ kind: 'problem', text: '“b” does not exist.' });
    const folders = browse({ properties: ['openDirectory'] });
    expect(await folders.choose(folder, [], 0)).toEqual({ kind: 'done', paths: [folder] });
    expect(await folders.choose(folder, ['a'], 0)).toMatchObject({ kind: 'problem' });
  });

  it('adds the extension to the name of a new file, and asks before an existing file is replaced', async () => {
    writeFileSync(join(folder, 'film.mp4'), '');
    const videos = save({ filters: [{ name: 'Film', extensions: ['mp4'] }] });
    expect(await videos.choose(folder, ['new'], 0)).toEqual({ kind: 'done', paths: [join(folder, 'new.mp4')] });
    // The extension must be added before the check for an existing file: "film" becomes
    // "film.mp4", which exists. Checked the other way round, "film" would pass as new and the file
    // would be replaced without a question.
    expect(await videos.choose(folder, ['film'], 0)).toMatchObject({ kind: 'replace', name: 'film.mp4' });
    expect(await videos.choose(folder, ['gone/x.mp4'], 0)).toMatchObject({ kind: 'problem' });
    expect(await videos.choose(folder, [], 0)).toMatchObject({ kind: 'problem' });
  });

  it('creates folders only in the current folder', async () => {
    expect(await save().createFolder(folder, 'new')).toEqual({ kind: 'folder', path: join(folder, 'new') });
    expect(await save().createFolder(folder, 'new')).toMatchObject({ text: '“new” already exists.' });
    expect(await save().createFolder(folder, '../x')).toMatchObject({ kind: 'problem' });
  });
});

/** Installs a fake dialog program that prints `answer`. Returns the file in which the program saves its arguments. */
function installProgram(name: string, answer: string, code = 0): string {
  const notes = join(folder, `${name}.txt`);
  // The script ends each argument with a zero byte, because arguments can contain line breaks but
  // never that byte. `answer` is the format string of `printf`, so callers write `\\n` for a line
  // break, and a percent sign would need doubling.
  const script = `#!/bin/sh\nprintf '%s\\0' "$@" > '${notes}'\nprintf '${answer}'\nexit ${code}\n`;
  writeFileSync(join(folder, name), script);
  chmodSync(join(folder, name), 0o755);
  // With this folder as the whole `PATH`, programs installed on the machine can't be found. The
  // script still runs, because it names its shell by full path and uses commands built into common
  // shells.
  vi.stubEnv('PATH', folder);
  return notes;
}

/**
 * The last argument ends with a zero byte too, so splitting leaves an empty piece at the end,
 * which is dropped.
 */
const wordsIn = (notes: string) => readFileSync(notes, 'utf8').split('\0').slice(0, -1);

describe('dialog programs', () => {
  // A shell would run or split parts of this text, and the second line looks like an option. It
  // arrives unchanged only if it is passed as one argument.
  const odd = '$(touch x); `id` "quoted"\n--help';

  it('dialog programs receive texts with special characters as single arguments', async () => {
    vi.stubEnv('XDG_CURRENT_DESKTOP', 'GNOME');
    const notes = installProgram('zenity', '/a b\\n/c\\n');
    const request = openRequest(null, {
      title: odd,
      defaultPath: folder,
      filters: [{ name: 'Pictures', extensions: ['png', '.jpg'] }],
      properties: ['multiSelections'],
    });
    // The printed "/a b", "/c" and final line break become two paths: the space doesn't split a
    // path, and the last line break adds no empty one.
    expect(await chooseProgramFiles(request)).toEqual(['/a b', '/c']);
    expect(wordsIn(notes)).toEqual([
      '--file-selection',
      `--title=${odd}`,
      `--filename=${folder}/`,
      '--multiple',
      '--separator=\n',
      '--file-filter=Pictures | *.[pP][nN][gG] *.[jJ][pP][gG]',
    ]);
  });

  it('`showMessageBoxSync` shows a message box through `zenity`, and returns the chosen button', () => {
    const notes = installProgram('zenity', 'Discard\\n', 1);
    const options = { message: odd, detail: 'Detail', buttons: ['Cancel', 'Discard'] };
    expect(showMessageBoxSync(options)).toBe(1);
    expect(wordsIn(notes)).toContain(`--text=${odd}\n\nDetail`);
    // Both runs end with code 1, so the printed label is what tells them apart: "Discard" gives
    // index 1, and no output gives 0, the index of "Cancel" here.
    installProgram('zenity', '', 1);
    expect(showMessageBoxSync(options)).toBe(0);
  });

  it('uses `kdialog` on KDE, even if `zenity` is installed too', async () => {
    vi.stubEnv('XDG_CURRENT_DESKTOP', 'KDE');
    installProgram('zenity', '/zenity');
    const notes = installProgram('kdialog', '', 1);
    // Code 1 means that the user cancelled, hence an empty list and not null. Code 255 in the next
    // test counts as a failure and gives null.
    expect(await chooseProgramFiles(saveRequest(null, { defaultPath: join(folder, odd) }))).toEqual([]);
    expect(wordsIn(notes)).toEqual(['--title=Save File', '--getsavefilename', '--', join(folder, odd)]);
  });

  it('returns null when no dialog program is installed, or when the program fails', async () => {
    vi.stubEnv('PATH', folder);
    expect(await chooseProgramFiles(openRequest(null, {}))).toBeNull();
    installProgram('zenity', '', 255);
    expect(await chooseProgramFiles(openRequest(null, {}))).toBeNull();
  });
});

describeWithBus('the portal', () => {
  const CHOOSER = 'org.freedesktop.portal.FileChooser';
  const PATH = '/org/freedesktop/portal/desktop';

  // The test changes `version` and `answer` between requests to play different desktops. With
  // `answer` set to null, a request gets its handle but no response.
  class FakeChooser extends service.Interface {
    version = 3;
    asked: unknown[] = [];
    answer: [number, string[]] | null = [0, ['file:///tmp/a%20b.txt']];
    constructor(private readonly send: (message: Message) => void) {
      super(CHOOSER);
    }
    OpenFile(parent: string, title: string, options: Record<string, Variant>): string {
      const values = Object.entries(options).map(([name, { value }]) => [name, value]);
      this.asked = [parent, title, Object.fromEntries(values)];
      // The handle ends in the token that the caller sent, so a caller can know the path and
      // listen there before the response arrives.
      const handle = `${PATH}/request/1_2/${options.handle_token?.value}`;
      if (!this.answer) return handle;
      const [response, uris] = this.answer;
      const results = { uris: new Variant('as', uris) };
      // Sends the user's choice before this method returns, as some desktops do.
      this.send(Message.newSignal(handle, 'org.freedesktop.portal.Request', 'Response', 'ua{sv}', [response, results]));
      return handle;
    }
    /**
     * Both methods record their arguments in `asked` in the same way, so the test can't tell from
     * it which one was called.
     */
    SaveFile(parent: string, title: string, options: Record<string, Variant>): string {
      return this.OpenFile(parent, title, options);
    }
  }
  const ask = { inSignature: 'ssa{sv}', outSignature: 'o' };
  // Each method gets its own copy of `ask`, so that the two don't share one options object.
  FakeChooser.configureMembers({
    properties: { version: { signature: 'u' } },
    methods: { OpenFile: { ...ask }, SaveFile: { ...ask } },
  });

  let bus: TestBus;
  beforeAll(async () => {
    bus = await startTestBus();
  });
  afterAll(() => bus.stop());

  it('uses the desktop’s own file dialog, unless it is missing or too old to choose folders', async () => {
    expect(await choosePortalFiles(openRequest(null, {}))).toBeNull();
    const desktop = bus.connect();
    const chooser = new FakeChooser((message) => desktop.send(message));
    desktop.export(PATH, chooser);
    // The name is requested after the object is exported, so whoever finds the service also finds
    // its object.
    await desktop.requestName('org.freedesktop.portal.Desktop', 0);

    const filters = [{ name: 'Film', extensions: ['mp4'] }];
    const defaultPath = join(folder, 'film.mp4');
    expect(await choosePortalFiles(saveRequest(null, { defaultPath, filters }))).toEqual(['/tmp/a b.txt']);
    // The portal expects the folder as bytes with a zero byte at the end. The 0 before the pattern
    // marks it as a file name pattern rather than a MIME type.
    expect(chooser.asked).toEqual([
      '',
      'Save File',
      expect.objectContaining({
        current_folder: Buffer.from(`${folder}\0`),
        current_name: 'film.mp4',
        filters: [['Film', [[0, '*.[mM][pP]4']]]],
      }),
    ]);
    chooser.answer = [1, []];
    const folders = openRequest(null, { properties: ['openDirectory'] });
    expect(await choosePortalFiles(folders)).toEqual([]);
    // `answer` still stands for a cancelled dialog, so null here shows that the old portal's
    // answer wasn't used.
    chooser.version = 1;
    expect(await choosePortalFiles(folders)).toBeNull();

    chooser.answer = null;
    const open = choosePortalFiles(openRequest(null, { title: 'Last' }));
    // Disconnecting before the request arrives would test a missing portal instead. Once "Last" is
    // recorded, the request is waiting, and losing the desktop must end it with an empty list
    // rather than leave it pending.
    await expect.poll(() => chooser.asked[1]).toBe('Last');
    desktop.disconnect();
    expect(await open).toEqual([]);
  });
});
