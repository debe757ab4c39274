/*
 * Checks which requests the two save functions make to the host, and in what order. A fake bridge,
 * the phase callback and `closeWindow` all append to `asked`, so one array shows the whole course
 * of a save. The helpers `saveImage` and `saveClip` fill in defaults, and each test overrides only
 * what it is about.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { ImageEditorPayload, VideoEditorPayload } from '../../common/captureRecords';
import type { ClipsEditorBridge } from '../../common/editorBridge';
import type { VideoSavePayload } from '../video/videoSavePayload';
import { type SaveDestination, saveImageCapture } from './saveImageCapture';
import { saveVideoCapture } from './saveVideoCapture';

const savedPath = '/captures/new';
/** Requests to the host, phases of the save and the closing of the window, in order. */
let asked: unknown[][];
let bridge: ClipsEditorBridge;

beforeEach(() => {
  // The fakes look up this variable when they are called, so a test can also assign a new array
  // midway to start a fresh record.
  asked = [];
  // Builds a host method that records its name and request, then resolves to a fixed result.
  const ask =
    <Result>(name: string, result: Result) =>
    async (request: unknown) => {
      asked.push([name, request]);
      return result;
    };
  // Rebuilt for each test, so a method that one test replaces doesn't affect the next. Methods not
  // listed here are undefined, and calling one would throw.
  bridge = {
    copyImage: ask('copy', { written: true }),
    saveImage: ask('save', { savedPath, editable: true }),
    saveVideo: ask('save', { savedPath }),
    trimVideo: ask('trim', { savedPath }),
    notifySaved: (notice) => asked.push(['saved', notice]),
  } as Partial<ClipsEditorBridge> as ClipsEditorBridge;
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
});

const closeWindow = () => void asked.push(['close']);
const image = { dataUrl: 'data:image/png;base64,', width: 1, height: 1, capturedAt: '' };
const imagePayload: ImageEditorPayload = { kind: 'image', image, format: 'png', filenameTemplate: 'Shot' };
/**
 * Edited by default; pass false for `isDirty` to save an untouched image.
 */
const saveImage = (destination: SaveDestination, payload: Partial<ImageEditorPayload> = {}, isDirty = true) =>
  saveImageCapture({
    bridge,
    payload: { ...imagePayload, ...payload },
    destination,
    dataUrl: 'data:new',
    sidecar: null,
    isDirty,
    closeWindow,
  });
/**
 * The part that the expected save requests have in common. `toEqual` ignores properties that are
 * undefined, so optional ones needn't be listed.
 */
const written = { dataUrl: 'data:new', format: 'png', filenameTemplate: 'Shot' };

it('saves an edited image as a file, sends it to a chat, or replaces an earlier upload with it', async () => {
  await saveImage('local', { copyOnSave: true });
  // The copy comes first because of `copyOnSave`. A plain local save has nothing to upload or
  // send, so its notice is undefined.
  expect(asked).toEqual([['copy', { dataUrl: 'data:new' }], ['save', written], ['saved', undefined], ['close']]);
  asked = [];
  const sendTo = { roomId: 4 };
  await saveImage('chat', { sendTo });
  // Without `copyOnSave` the save is entry 0 and the notice entry 1.
  expect(asked[1]).toEqual(['saved', { uploadToRecorder: false, sendToChat: true, sendTo, savedPath, kind: 'image' }]);
  asked = [];
  // Although the destination is local, the recording id makes this an upload that replaces
  // recording 7, and the file at the old path is replaced as well.
  await saveImage('local', { cloudRecordingId: 7, savedPath: '/captures/old' });
  expect(asked.slice(0, 2)).toEqual([
    ['save', { ...written, cloudSave: true, replacePath: '/captures/old' }],
    ['saved', { uploadToRecorder: true, savedPath, kind: 'image', replaceRecordingId: 7 }],
  ]);
});

it('when a failed upload is retried, the image is saved again only if the user has edited it in the meantime', async () => {
  const failed = { retryUpload: true, savedPath: '/captures/old' } as const;
  await saveImage('cloud', failed, false);
  // The unedited image is already on disk, so there is no save request and the notice carries the
  // old path.
  expect(asked).toEqual([['saved', { uploadToRecorder: true, savedPath: '/captures/old', kind: 'image' }], ['close']]);
  asked = [];
  await saveImage('cloud', failed, true);
  expect(asked[0]).toEqual(['save', { ...written, cloudSave: true, replacePath: '/captures/old' }]);
});

it('keeps the window open when saving an image has failed', async () => {
  // This replacement records nothing. An empty `asked` therefore proves that neither the notice
  // nor the closing followed the failure.
  bridge.saveImage = async () => {
    throw new Error('The disk is full');
  };
  await expect(saveImage('local')).rejects.toThrow('The disk is full');
  expect(asked).toEqual([]);
});

const clip: VideoEditorPayload = {
  kind: 'video',
  path: '/clip.webm',
  name: '',
  filenameTemplate: 'Clip',
  mode: 'trim',
};
const wholeClip = { annotations: [], renderWidth: 1, renderHeight: 1, sourceDuration: 10, fpsHint: 30 };
const exported = new Blob(['new'], { type: 'video/webm' });
/**
 * The default segment misses 0.03 s at the start and 0.04 s at the end of a 10 s clip, which still
 * counts as the whole video.
 */
const saveClip = (edit: Partial<VideoSavePayload>, payload: Partial<VideoEditorPayload> = {}) =>
  saveVideoCapture({
    bridge,
    payload: { ...clip, ...payload },
    destination: 'cloud',
    edit: { ...wholeClip, segments: [{ start: 0.03, end: 9.96 }], ...edit },
    exportVideo: async () => exported,
    onPhase: (phase) => asked.push([phase]),
    closeWindow,
  });
const steps = () => asked.map(([name]) => name);

it('saves an unedited video without re-encoding it', async () => {
  await saveClip({}, { path: '/clip.MOV' });
  // Entry 0 is the phase `copying`. The request names the source file instead of carrying a
  // buffer, and the upper-case `.MOV` is saved as `mp4`.
  expect(asked[1]).toEqual([
    'save',
    { sourcePath: '/clip.MOV', format: 'mp4', filenameTemplate: 'Clip', cloudSave: true },
  ]);
  // The duration comes from the segment: 9.96 - 0.03 = 9.93 s, or 9930 ms.
  expect(asked[2]).toEqual(['saved', { uploadToRecorder: true, savedPath, kind: 'video', durationMs: 9930 }]);
  asked = [];
  await saveClip({}, { retryUpload: true });
  // A retry without edits uploads the existing file, so no save appears between the phase and the
  // notice.
  expect(steps()).toEqual(['copying', 'saved', 'close']);
});

it('trims a video without re-encoding it, if the host supports this', async () => {
  // Keeps 3 of the 10 seconds, which is too short to pass as the whole clip.
  const cut = { segments: [{ start: 1, end: 4 }] };
  await saveClip(cut);
  expect(steps()).toEqual(['copying', 'trim', 'saved', 'close']);
  asked = [];
  // A null path means that the host couldn't trim, which leads to the export. This replacement
  // isn't recorded, so `trim` is absent from the steps below.
  bridge.trimVideo = async () => ({ savedPath: null, fallbackReason: 'codec' });
  await saveClip(cut);
  expect(steps()).toEqual(['copying', 'reencoding', 'save', 'saved', 'close']);
  // Entry 2 is the save, after the two phases. Its buffer holds the bytes of the blob that the
  // fake `exportVideo` returned.
  expect(asked[2]?.[1]).toMatchObject({ buffer: new TextEncoder().encode('new'), format: 'webm' });
});
