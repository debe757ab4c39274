/*
 * Checks at run time that payloads have the shape their TypeScript types promise. `passes` turns a
 * zod schema into a type guard, small shared schemas such as `filledText` and `rectangle` supply
 * the common rules, and each exported guard combines them for one kind of payload. A guard only
 * answers true or false, so the caller goes on with the original value and not with a parsed copy.
 * The compiler doesn't compare a schema with the type argument beside it, so the two must be
 * changed together.
 */
import { z } from 'zod';
import { isAnnotationsRecord } from '../../common/annotationsFile';
import type {
  Area,
  CameraBubbleRequest,
  CaptureDialogAnswer,
  CaptureDialogRequest,
  CopyImageRequest,
  ImageEditorRequest,
  ImageFormat,
  MicrophoneLevel,
  RecordingBarRequest,
  RecordingCommand,
  RecordingOverlayRequest,
  SaveImageRequest,
  SaveVideoRequest,
  ScrollCaptureRequest,
  ScrollCommand,
  ScrollStatus,
  TrimVideoRequest,
  VideoEditorRequest,
} from '../../common/captureRecords';
import { isStagedVideoName } from '../../common/stagedVideo';

/** Returns a type guard for a schema. Fields that the schema doesn't list are allowed. */
function passes<Payload>(schema: z.ZodType) {
  // `safeParse` reports a mismatch instead of throwing, so `undefined` or a value of the wrong
  // type gives false. `Payload` can't be inferred from the schema; without a type argument, the
  // guard would narrow to `unknown`.
  return (value: unknown): value is Payload => schema.safeParse(value).success;
}

// `z.number()` also rejects NaN and Infinity, so they need no extra check.
const number = z.number();
const text = z.string();
const filledText = text.min(1);
const flag = z.boolean().optional();
/**
 * A `Buffer` passes too, because it is a subclass of `Uint8Array`. A plain array or an
 * `ArrayBuffer` fails.
 */
const bytes = z.instanceof(Uint8Array);
/**
 * Only the beginning is compared, exactly as written: `data:image/png;base64,AAAA` passes and
 * `data:text/html` fails. The data after the prefix isn't decoded.
 */
const imageDataUrl = text.startsWith('data:image/');
const imageFormat = z.enum(['png', 'jpeg']);
/**
 * Negative and fractional values pass, also for the size. A selection drawn from right to left has
 * a negative width, such as -60, and `clampSelectionToFrame` turns it round.
 */
const rectangle = z.object({ x: number, y: number, width: number, height: number });
/**
 * Unlike `rectangle`, this needs a size above 0. `x` and `y` may still be negative, as for a
 * display to the left of the primary one.
 */
const displayBounds = z.object({ x: number, y: number, width: number.positive(), height: number.positive() });
const capturedImage = z.object({ dataUrl: text, width: number, height: number, capturedAt: text });
const scrollStatus = z.object({
  phase: z.enum(['ready', 'capturing', 'finishing']),
  text,
  detail: text.optional(),
});

// Payloads of the channels that begin with "capture:".
export const isCaptureScreenRequest = passes<{ sourceId: string; hideAppWindow?: boolean }>(
  z.object({ sourceId: filledText, hideAppWindow: flag }),
);
export const isCaptureWindowRequest = passes<{ sourceId: string }>(z.object({ sourceId: filledText }));
export const isCaptureAreaRequest = passes<{ sourceId: string; selection: Area }>(
  z.object({ sourceId: filledText, selection: rectangle }),
);
/**
 * Each fixed side is optional on its own: a width of 800 without a height passes, while a width of
 * 0 fails even beside a valid height.
 */
export const isSelectAreaRequest = passes<{ sourceId: string; fixedWidth?: number; fixedHeight?: number }>(
  z.object({
    sourceId: filledText,
    fixedWidth: number.positive().optional(),
    fixedHeight: number.positive().optional(),
  }),
);
export const isInteractiveAreaRequest = passes<{
  sourceId?: string;
  hideAppWindow?: boolean;
  useNativeCapture?: boolean;
}>(z.object({ sourceId: text.optional(), hideAppWindow: flag, useNativeCapture: flag }));
export const isRectangle = passes<Area>(rectangle);
export const isRecordingOverlayRequest = passes<RecordingOverlayRequest>(
  z.object({ mode: z.enum(['fullscreen', 'custom']), displayId: text.optional() }),
);
export const isRecordingOverlayAction = passes<RecordingCommand | 'start' | 'cancel'>(
  z.enum(['start', 'cancel', 'stop', 'pause', 'resume', 'restart', 'discard']),
);
export const isScrollStatus = passes<ScrollStatus>(scrollStatus);
export const isScrollCaptureRequest = passes<ScrollCaptureRequest>(
  z.object({
    target: z.enum(['region', 'window']),
    sourceId: text.optional(),
    labels: z.object({ title: text, start: text, stop: text, cancel: text }),
    status: scrollStatus,
  }),
);
export const isScrollCommand = passes<ScrollCommand>(z.enum(['start', 'stop', 'cancel']));
export const isCameraBubbleRequest = passes<CameraBubbleRequest>(
  z.object({
    deviceId: text.optional(),
    displayId: text.optional(),
    region: rectangle.optional(),
    variant: z.enum(['bubble', 'preview']).optional(),
  }),
);
export const isCameraBubbleSize = passes<{ width: number; height: number }>(
  z.object({ width: number.positive(), height: number.positive() }),
);

// Payloads of the channels that begin with "editor:".
export const isCopyImageRequest = passes<CopyImageRequest>(
  z.object({ dataUrl: imageDataUrl, onlyIfCaptureStillOnClipboard: flag }),
);
/**
 * `z.custom` leaves the decision about annotations to the shared `isAnnotationsRecord`, and a
 * request without them passes. `replacePath` may be missing too, but if it is given, it must not
 * be empty.
 */
export const isSaveImageRequest = passes<SaveImageRequest>(
  z.object({
    dataUrl: imageDataUrl,
    format: imageFormat,
    filenameTemplate: text,
    annotations: z.custom((value) => value === undefined || isAnnotationsRecord(value)).optional(),
    replacePath: filledText.optional(),
    cloudSave: flag,
  }),
);
/**
 * Both halves must pass: the common fields, and a source that is either bytes or a filled path. A
 * request with both sources passes as well, because a union needs only one match.
 */
export const isSaveVideoRequest = passes<SaveVideoRequest>(
  z
    .object({ format: z.enum(['webm', 'mp4']), filenameTemplate: text, cloudSave: flag })
    .and(z.union([z.object({ buffer: bytes }), z.object({ sourcePath: filledText })])),
);
export const isTrimVideoRequest = passes<TrimVideoRequest>(
  z.object({
    sourcePath: filledText,
    filenameTemplate: text,
    segments: z.array(z.object({ start: number, end: number })).min(1),
    cloudSave: flag,
  }),
);
export const isStagedVideoRequest = passes<{ name: string; isLeft?: true }>(
  z.object({ name: text.refine(isStagedVideoName), isLeft: z.literal(true).optional() }),
);
export const isWriteVideoFileRequest = passes<{ buffer: Uint8Array; path: string }>(
  z.object({ buffer: bytes, path: filledText }),
);
export const isFileRequest = passes<{ path: string }>(z.object({ path: filledText }));
export const isSaveVideoWithDialogRequest = passes<{ buffer: Uint8Array; defaultFilename?: string }>(
  z.object({ buffer: bytes, defaultFilename: text.optional() }),
);
export const isWriteImageFileRequest = passes<{ path: string; dataUrl: string; format: ImageFormat }>(
  z.object({ path: filledText, dataUrl: imageDataUrl, format: imageFormat }),
);
export const isSaveVideoThumbnailRequest = passes<{ videoPath: string; dataUrl: string }>(
  z.object({ videoPath: filledText, dataUrl: imageDataUrl }),
);
/**
 * `cloudRecordingId` must be a whole number above 0, so 12 passes, while 1.5 and 0 fail.
 * `savedPath` can be left out, but an empty one fails.
 */
export const isImageEditorRequest = passes<ImageEditorRequest>(
  z.object({
    image: capturedImage,
    format: imageFormat,
    filenameTemplate: text,
    title: text.optional(),
    alreadySaved: flag,
    copyOnSave: flag,
    retryUpload: flag,
    savedPath: filledText.optional(),
    cloudRecordingId: z.int().positive().optional(),
    marksAt: text.optional(),
  }),
);
/**
 * One usable source is enough. The schema first takes `buffer` and `path` as `unknown`, so that an
 * unusable `path` beside valid bytes doesn't fail the request. The `refine` step then looks for
 * real bytes or a filled path.
 */
export const isVideoEditorRequest = passes<VideoEditorRequest>(
  z
    .object({
      buffer: z.unknown().optional(),
      path: z.unknown().optional(),
      filenameTemplate: text,
      name: text.optional(),
      alreadySaved: flag,
      retryUpload: flag,
      mode: z.enum(['annotate', 'trim']).optional(),
    })
    .refine(({ buffer, path }) => buffer instanceof Uint8Array || (typeof path === 'string' && path !== '')),
);

// Payloads of the channels that begin with "recording-bar:".
export const isRecordingBarRequest = passes<RecordingBarRequest>(
  z.object({
    mode: z.enum(['fullscreen', 'custom', 'window', 'camera']),
    captureRect: rectangle.optional(),
    displayBounds: displayBounds.optional(),
  }),
);
export const isMicrophoneLevel = passes<MicrophoneLevel>(z.object({ level: number, hasMic: z.boolean() }));

// Payloads of the channels that begin with "capture-dialog:".
export const isCaptureDialogRequest = passes<CaptureDialogRequest>(
  z.object({ kind: z.enum(['window-picker', 'video-settings']), requestId: filledText }),
);
/**
 * `kind` selects the one branch that is checked. A 'window-picker' answer without `windowId`
 * therefore fails, although the same `requestId` with 'cancel' passes.
 */
export const isCaptureDialogAnswer = passes<CaptureDialogAnswer>(
  z.discriminatedUnion('kind', [
    z.object({ requestId: filledText, kind: z.literal('cancel') }),
    z.object({ requestId: filledText, kind: z.literal('window-picker'), windowId: text }),
    z.object({ requestId: filledText, kind: z.literal('video-settings'), settings: z.record(text, z.unknown()) }),
  ]),
);

// Payloads of the channels that begin with "recorder:".
export const isSavedPathRequest = passes<{ savedPath: string }>(z.object({ savedPath: text }));
export const isUploadStartRequest = passes<{
  uploadId: string;
  savedPath: string;
  url: string;
  headers?: Record<string, unknown>;
}>(z.object({ uploadId: text, savedPath: text, url: text, headers: z.record(text, z.unknown()).optional() }));
export const isUploadCancelRequest = passes<{ uploadId: string }>(z.object({ uploadId: text }));
/**
 * `refresh` is in the type but not in the schema. It needs no rule here, because `unknown`
 * promises nothing about the value and obliges the code that uses it to narrow it.
 */
export const isCloudIndexSetRequest = passes<{
  savedPath: string;
  recordingId: number;
  url: string;
  marksAt?: string;
  refresh?: unknown;
}>(z.object({ savedPath: text, recordingId: number, url: text, marksAt: text.optional() }));
export const isCloudIndexRemoveRequest = passes<{ recordingId: number }>(z.object({ recordingId: number }));
export const isCloudIndexRestoreRequest = passes<{ recordingIds: number[] }>(
  z.object({ recordingIds: z.array(number) }),
);
export const isCopyCaptureWithLinkRequest = passes<{ savedPath: string; link: string }>(
  z.object({ savedPath: filledText, link: text.startsWith('https://') }),
);
/**
 * The `i` flag accepts a scheme in upper case, and `^` rejects text that contains an address only
 * further on. Other schemes such as `file:` fail.
 */
export const isFetchAnnotationsRequest = passes<{ url: string }>(z.object({ url: text.regex(/^https?:\/\//i) }));
