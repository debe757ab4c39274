import { Blob as PlainBlob } from 'node:buffer';
import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { IDBFactory } from 'fake-indexeddb';
import { vi } from 'vitest';
import { saveImageCapture } from '../../../clips-editor/host/saveImageCapture';
import { saveVideoCapture } from '../../../clips-editor/host/saveVideoCapture';
import { annotationsPathFor } from '../../../common/annotationsFile';
import type { ImageEditorPayload } from '../../../common/captureRecords';
import type { Person } from '../../../tenant/company/records';
import { recorderOf } from '../../../tenant/recorder/recordings';
import { MemoryTenant } from '../../../tenant/testing/memoryTenant';
import { randomFrom } from '../../../tenant/testing/randomFrom';
import { temporaryFolder } from '../../testing/temporaryFolder';
import { startClient, type TestClient } from './testClient';
import { TestDisk } from './testDisk';

/** A capture that must exist at the end of the simulated day, unless `isGivenUp` or `isExcused` is set. */
interface Made {
  /** A text in the capture's content, by which the test recognises the capture. */
  label: string;
  maker: Person;
  /** True when the user has agreed to discard the capture. */
  isGivenUp?: boolean;
  /**
   * True when the capture may be missing at the end of the day, because the app was killed before it could save the
   * capture.
   */
  isExcused?: boolean;
}

const PNG_START = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a];

/** Returns a fake PNG that contains a text, by which the test recognises the capture later. */
function imageOf(text: string): string {
  const size = Buffer.from([0, 0, 0, 2, 0, 0, 0, 2]);
  const parts = [
    Buffer.from(PNG_START),
    Buffer.alloc(8),
    size,
    Buffer.from(text.padEnd(3000)),
    Buffer.from('IEND0000'),
  ];
  return `data:image/png;base64,${Buffer.concat(parts).toString('base64')}`;
}
const textOf = (dataUrl: string) => Buffer.from(dataUrl.slice(dataUrl.indexOf(',') + 1), 'base64').toString('latin1');

/**
 * Simulates a day on which two people share a computer, with random crashes, full disks and network failures. Returns
 * everything that is wrong at the end.
 */
export async function playWorkday(number: number, log: (line: string) => void = () => {}): Promise<string[]> {
  const random = randomFrom(number);
  const below = (limit: number) => Math.floor(random() * limit);
  const pick = <Item>(items: readonly Item[]): Item => items[below(items.length)] as Item;
  vi.stubGlobal('indexedDB', new IDBFactory());
  // `fake-indexeddb` can't store the `Blob` of jsdom, so the one of Node.js replaces it.
  vi.stubGlobal('Blob', PlainBlob);
  vi.stubGlobal('Uint8Array', Object.getPrototypeOf(Buffer));
  localStorage.clear();
  localStorage.setItem('capture-copy-to-clipboard', 'false');
  const disk = new TestDisk(temporaryFolder());
  mkdirSync(join(disk.folder, 'downloads'));
  vi.spyOn(console, 'info').mockReturnValue();
  vi.stubEnv('HOME', disk.folder);

  const tenant = new MemoryTenant({
    rooms: [{ kind: 'direct', members: ['ann', 'ben'], messages: [] }],
    delayMs: () => 5 + below(pick([20, 100, 800])),
  });
  const { company } = tenant;
  const library = recorderOf(company);
  library.plan = { delayMs: 0, failure: null, left: Number.POSITIVE_INFINITY };
  const people = [...company.people.values()] as [Person, Person];
  const [roomId = 0] = company.rooms.keys();

  /** Recordings that were sent to chats, each with the `client_uuid` of its message. */
  const sent = new Set<string>();
  const noteSent = (address: string, body: string) => {
    const [, recordingId] = /recordings\/(\d+)/.exec(address) ?? [];
    log(`      sent ${recordingId} ${JSON.parse(body).client_uuid}`);
    sent.add(`${recordingId} ${JSON.parse(body).client_uuid}`);
  };

  /** Simulated errors for the next requests, one for each. GET requests are not affected. */
  let faults: string[] = [];
  const reach = async (address: string, init: RequestInit): Promise<Response> => {
    const method = init.method ?? 'GET';
    const fault = method === 'GET' ? undefined : faults.shift();
    if (fault) log(`      ${method} ${new URL(address).pathname}: ${fault}`);
    if (fault === 'is lost on the way') throw new TypeError('Failed to fetch');
    if (fault === 'is refused') return tenant.refuse(503);
    const { body } = init;
    const isForm = body instanceof FormData;
    const packed = isForm ? new Response(body) : null;
    const response = await tenant.fetch(address, {
      ...init,
      ...(packed && {
        body: Buffer.from(await packed.arrayBuffer()),
        headers: { ...(init.headers as object), 'content-type': packed.headers.get('content-type') ?? '' },
      }),
    });
    if (response.ok && address.endsWith('/send_to_chat')) noteSent(address, String(init.body));
    if (fault === 'loses its answer') throw new TypeError('Failed to fetch');
    return address.includes('/recorder_storage/') && method === 'GET' ? deliver(response) : response;
  };
  /** Returns a recording in small pieces, so that the network can fail during the download. */
  const deliver = async (response: Response): Promise<Response> => {
    const { path } = await response.json();
    const content = readFileSync(path);
    async function* pieces() {
      for (let at = 0; at < content.length; at += 1000) {
        await new Promise((resolve) => setTimeout(resolve, below(400)));
        if (!tenant.isReachable) throw new TypeError('terminated');
        yield content.subarray(at, at + 1000);
      }
    }
    const headers = new Headers({ 'content-length': String(content.length) });
    return { ok: true, status: 200, headers, body: Readable.toWeb(Readable.from(pieces())) } as unknown as Response;
  };
  vi.stubGlobal('fetch', (address: string | URL, init: RequestInit = {}) => {
    return new Promise<Response>((resolve, reject) => {
      init.signal?.addEventListener('abort', () => reject(init.signal?.reason));
      reach(String(address), init).then(resolve, reject);
    });
  });
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => {
    const end = new AbortController();
    setTimeout(() => end.abort(new DOMException('The operation timed out.', 'TimeoutError')), ms);
    return end.signal;
  });

  /** Waits until all file and database operations have ended, without advancing the simulated clock. */
  const rest = async () => {
    do for (let turn = 0; turn < 12; turn += 1) await new Promise(setImmediate);
    while (disk.pending > 0);
  };
  const pass = async (ms: number) => {
    await rest();
    for (let left = ms; left > 0 && !client.run.isOver; left -= 250) {
      await vi.advanceTimersByTimeAsync(Math.min(left, 250));
      await rest();
    }
  };

  const made: Made[] = [];
  /** The newest captures, which may not be saved on the disk yet. */
  let fresh: Made[] = [];
  let me: Person | null = people[0];
  let agrees = false;
  /** True after the app has warned the user that it could not save a capture. */
  let isWarned = false;
  const make = (kind: string): Made => {
    const capture = { label: `<${kind} ${number}-${made.length + 1}>`, maker: me as Person };
    made.push(capture);
    fresh.push(capture);
    log(`      ${capture.label} by ${capture.maker.name}`);
    return capture;
  };
  const labelsIn = (content: string) => made.filter(({ label }) => content.includes(label));

  const contentOf = ({ payload }: { payload: object }): string => {
    const { image, path } = payload as { image?: { dataUrl: string }; path?: string };
    try {
      return image ? textOf(image.dataUrl) : readFileSync(path ?? '', 'latin1');
    } catch {
      return '';
    }
  };

  let client = undefined as never as TestClient;
  const surroundings = {
    disk,
    network: reach,
    onTold: (text: string) => {
      log(`      says "${text}"`);
      isWarned ||= text.includes('only in its window');
    },
    onLogged: (...parts: unknown[]) =>
      log(
        `        ${parts
          .map((part) => (part as Error)?.stack ?? part)
          .join(' ')
          .split('\n    at')
          .slice(0, 2)
          .join(' at')}`,
      ),
    onAsked: (title: string, window: object) => {
      log(`      asks "${title}": ${agrees ? 'Discard' : 'Cancel'}`);
      const asked = client.editors().find((editor) => editor.window === window);
      if (agrees && asked) for (const capture of labelsIn(contentOf(asked))) capture.isGivenUp = true;
      return agrees;
    },
  };
  const signIn = (who: Person) => {
    me = who;
    // Files get their dates from the real clock. If the simulated clock was behind, the app would mistake old files for
    // new ones.
    vi.setSystemTime(Math.max(Date.now(), vi.getRealSystemTime()));
    log(`    ${who.name} signs in`);
    client.signIn(who, company.sessions.open(who).access_token);
  };
  const signOut = () => {
    log(`    ${me?.name} signs out`);
    me = null;
    client.signOut();
  };
  const start = async () => {
    client = await startClient(surroundings);
    client.onQuitAgain(quit);
    fresh = [];
    isWarned = false;
    if (me) signIn(me);
    await pass(2000);
  };
  const kill = () => {
    if (client.run.isOver) return;
    log('    the client is killed');
    const unkept = client.manager.liveSessions().filter(({ unsavedWork }) => isWarned && unsavedWork.isAtRisk());
    for (const capture of [...fresh, ...unkept.flatMap((session) => labelsIn(contentOf(session)))]) {
      capture.isExcused = true;
    }
    client?.kill();
  };
  const quit = async () => {
    log(`    quits: ${client.quit() ? 'it ends' : 'it stays'}`);
    // Requests that the pages have sent while closing need time to arrive.
    await pass(1000);
  };

  const takeStill = async () => {
    const { panel, page } = client;
    if (!panel) return;
    const { label } = make('Still');
    const image = { dataUrl: imageOf(label), width: 2, height: 2, capturedAt: new Date().toISOString() };
    await Promise.race([page.runStillCapture(panel.controls, 'screen', async () => image), rest()]);
  };
  const record = async () => {
    const { panel } = client;
    if (!panel) return;
    if (panel.recorder.isRecording) {
      panel.recorder.stopRecording();
      return;
    }
    // `startRecording` rejects if the previous recording hasn't stopped yet. No new capture is expected then.
    const isBegun = await panel.recorder.startRecording({ mode: 'screen', screenSourceId: 'screen:1:0' }).then(
      () => true,
      () => false,
    );
    if (isBegun) panel.recorders.at(-1)?.write(make('Film').label.padEnd(3000));
  };
  /** Editor windows that are already saving, and can't save again at the same time. */
  const saving = new WeakSet<object>();
  const save = async () => {
    const editor = pick(client.editors());
    if (!editor || saving.has(editor.window)) return;
    const { window, payload } = editor;
    saving.add(window);
    const bridge = client.editorBridge(window);
    // A video that is already saved is only uploaded, because saving it again would create a second file.
    const isNew = editor.hasUnsavedCapture || payload.kind === 'image';
    const isForChat = payload.kind === 'video' && random() < 0.4;
    const destination = isForChat ? 'chat' : isNew ? pick(['local', 'cloud'] as const) : 'cloud';
    const closeWindow = () => void window.close();
    const isMarked = isNew && random() < 0.4;
    log(
      `      saves ${labelsIn(contentOf(editor)).map(({ label }) => label)} ${isMarked ? 'with marks ' : ''}${destination}`,
    );
    const end =
      payload.kind === 'image'
        ? saveImageCapture({ ...markedUp(payload, isMarked), bridge, payload, destination, closeWindow })
        : saveVideoCapture({
            bridge,
            payload: { ...payload, sendTo: { roomId } },
            destination,
            closeWindow,
            edit: { annotations: isMarked ? [{}] : [], segments: [], sourceDuration: 0 } as never,
            exportVideo: async () => new Blob([contentOf(editor)], { type: 'video/webm' }),
            onPhase() {},
          });
    end.catch((failure) => {
      saving.delete(window);
      log(`      the editor says: ${failure.message}`);
    });
  };
  const markedUp = ({ image }: ImageEditorPayload, isMarked: boolean) => {
    const sidecar = {
      format: 'vuzirodez-desktop/annotations',
      version: 1,
      createdAt: image.capturedAt,
      image: { width: 2, height: 2 },
      original: { dataUrl: image.dataUrl },
      ops: [{ type: 'annotation', annotation: { id: 'a', kind: 'arrow' } }],
    } as const;
    return { dataUrl: image.dataUrl, sidecar: isMarked ? (sidecar as never) : null, isDirty: isMarked };
  };

  const draw = () => {
    const editor = pick(client.editors());
    if (!editor) return;
    const bridge = client.editorBridge(editor.window);
    bridge.setDirty(true);
    bridge.keepDraft({ marks: below(100) });
  };
  const download = () => {
    const recording = pick([...library.recordings.values()]);
    if (recording) void client.page.dispatch(client.page.downloadRecordingAsync(recording.id));
  };
  const failRequests = () => {
    faults = Array.from({ length: 1 + below(3) }, () => pick(['is lost on the way', 'loses its answer', 'is refused']));
  };
  const killLater = () => {
    let left = 1 + below(12);
    disk.beforeChange = (what) => {
      left -= 1;
      if (left > 0) return;
      disk.beforeChange = () => {};
      log(`      before ${what}`);
      kill();
    };
  };
  const changePerson = async () => {
    if (me) signOut();
    await pass(500 + below(3000));
    signIn(pick(people));
  };

  /** The events that can happen during the simulated day. The higher `times` is, the more often an event happens. */
  const steps: [times: number, name: string, run: () => unknown][] = [
    [5, 'takes a still', takeStill],
    [8, 'records, or ends it', record],
    [10, 'saves an editor', save],
    [2, 'draws in an editor', draw],
    [1, 'closes an editor', () => pick(client.editors())?.window.close()],
    [3, 'downloads a recording', download],
    [1, 'saves what could not be saved', () => void client.panel?.recorder.saveUnsaved?.()],
    [1, 'the disk fills up', () => Object.assign(disk, { capacity: disk.used + below(8000) })],
    [2, 'somebody makes room', () => Object.assign(disk, { capacity: Number.POSITIVE_INFINITY })],
    [1, 'the network goes', () => Object.assign(tenant, { isReachable: false })],
    [2, 'the network is back', () => Object.assign(tenant, { isReachable: true })],
    [2, 'requests fail', failRequests],
    [1, 'is killed', kill],
    [3, 'is killed in the middle of it', killLater],
    [2, 'quits', quit],
    [1, 'signs out, and in', changePerson],
  ];
  const choices = steps.flatMap((step) => Array.from({ length: step[0] }, () => step));

  const wrong: string[] = [];
  /**
   * Signs in both users one after the other. Reports captures that are missing, duplicated or shown to the wrong user.
   */
  const check = async () => {
    disk.beforeChange = () => {};
    Object.assign(disk, { capacity: Number.POSITIVE_INFINITY });
    tenant.isReachable = true;
    faults = [];
    agrees = false;
    if (client.run.isOver) await start();
    await pass(20_000);
    for (const { phase, recordingId = 0 } of Object.values(client.page.getState().recorder.uploads)) {
      if (phase === 'done' && !library.recordings.get(recordingId)?.media) wrong.push(`${recordingId} never arrived`);
    }
    if (random() < 0.5) kill();
    else await quit();
    await rest();
    if (!client.run.isOver) {
      wrong.push('it did not quit');
      kill();
    }
    me = null;
    await start();
    const isCapture = (path: string) => /\/(?:Image|Video)-[\d-]+\.(?:png|webm)$/.test(path);
    const offers: string[] = [];
    for (const who of people) {
      const before = disk.paths();
      signIn(who);
      await pass(20_000);
      for (const path of disk.paths().filter((each) => isCapture(each) && !before.includes(each))) {
        for (const { label, maker } of labelsIn(readFileSync(path, 'latin1'))) {
          if (maker !== who) wrong.push(`${label} of ${maker.name} is saved for ${who.name}`);
        }
      }
      for (const session of client.manager.liveSessions()) {
        const content = contentOf(session);
        if (!content) wrong.push(`${who.name} finds an editor without a capture`);
        if (session.hasUnsavedCapture) offers.push(content);
        for (const { label, maker } of labelsIn(content)) {
          if (session.hasUnsavedCapture && maker !== who) wrong.push(`${label} of ${maker.name} opens for ${who.name}`);
        }
      }
      signOut();
      await pass(3000);
    }
    const paths = disk.paths();
    const saved = paths.filter(isCapture);
    const contents = saved.map((path) => readFileSync(path, 'latin1'));
    for (const { label, maker, isGivenUp, isExcused } of made) {
      const places = [...contents, ...offers].filter((content) => content.includes(label)).length;
      if (places > 1) wrong.push(`${label} is there ${places} times`);
      if (places === 0 && !isGivenUp && !isExcused) wrong.push(`${label} is gone`);
      const uploaded = [...library.recordings.values()].filter(
        ({ media, deletedAt }) => media && deletedAt === null && readFileSync(media.path, 'latin1').includes(label),
      );
      if (uploaded.length > 1) wrong.push(`${label} is in the library ${uploaded.length} times`);
      const ids = uploaded.map(({ id }) => id);
      const times = [...sent].filter((each) => ids.includes(Number(each.split(' ')[0]))).length;
      if (times > 1) wrong.push(`${label} was sent ${times} times`);
      for (const { owner } of uploaded)
        if (owner !== maker) wrong.push(`${label} of ${maker.name} is in the library of ${owner.name}`);
    }
    const files = [...library.recordings.values()].flatMap(({ media }) =>
      media ? readFileSync(media.path, 'latin1') : [],
    );
    for (const path of paths.filter((each) => each.includes('/downloads/'))) {
      if (!files.includes(readFileSync(path, 'latin1')))
        wrong.push(`${path.slice(disk.folder.length)} is no whole file`);
    }
    const known = new Set([...saved, ...saved.map(annotationsPathFor)]);
    for (const path of paths) {
      if (/\.(?:tmp|part)$/.test(path)) wrong.push(`${path.slice(disk.folder.length)} is left`);
      else if (path.endsWith('.annotations.json') && !known.has(path))
        wrong.push(`${path.slice(disk.folder.length)} has lost its picture`);
    }
  };

  try {
    await start();
    const count = 8 + below(25);
    for (let step = 0; step < count; step += 1) {
      const [, name, run] = pick(choices);
      log(`${step} ${name}`);
      agrees = random() < 0.3;
      await run();
      if (random() < 0.6) {
        await pass(below(pick([300, 3000, 15_000])));
        if (!client.run.isOver) fresh = [];
      }
      while (client.run.isOver) await start();
    }
    await check();
    return wrong;
  } finally {
    client?.kill();
    await rest();
    vi.clearAllTimers();
    // Mocks store all calls and their results, which would keep this whole simulated day in memory.
    vi.resetAllMocks();
    vi.restoreAllMocks();
    vi.unstubAllEnvs();
  }
}
