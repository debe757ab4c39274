import { z } from 'zod';
import type { CaptureKind, QuickSaveNotice, ShareScope } from '../../../common/captureRecords';
import { SHARE_SCOPES, UPLOAD_FAILURE_REASONS } from '../../../common/captureValues';

const id = z.string().min(1);
const kind = z.enum(['image', 'video']);
const link = z.enum(SHARE_SCOPES);
/** Any value other than true is dropped. */
const early = z.literal(true).optional().catch(undefined);

const schema = z.discriminatedUnion('phase', [
  z.object({ phase: z.literal('begin'), id, kind }),
  z.object({ phase: z.literal('link-copied'), id, kind, link }),
  z.object({ phase: z.literal('copied'), id, kind, link, early }),
  z.object({ phase: z.literal('failed'), id, kind, reason: z.enum(UPLOAD_FAILURE_REASONS), early }),
  z.object({ phase: z.literal('cancelled'), id, early }),
]);

export function parseQuickSaveNotice(value: unknown): QuickSaveNotice | null {
  return schema.safeParse(value).data ?? null;
}

/** Translation keys of the texts that tell the user the result of an upload. */
export interface NoticeTexts {
  title: string;
  body: string;
}

/**
 * Translates the texts about the result of an upload. If a text contains `{{path}}`, `id` is the path of the file and
 * replaces it.
 */
export const translateNotice = ({ title, body }: NoticeTexts, id: string, translate: (key: string) => string) => ({
  title: translate(title),
  body: translate(body).replace('{{path}}', () => id),
});

export const abandonedTexts: NoticeTexts = {
  title: 'recorder_toast_cancelled_link_dead_title',
  body: 'recorder_toast_cancelled_link_dead_body',
};

const linkBodies: Record<Exclude<ShareScope, 'with-image'>, string> = {
  company: 'recorder_link_copied',
  private: 'recorder_link_copied_private',
  public: 'recorder_link_copied_public',
};

export function copiedTexts(of: CaptureKind, scope: ShareScope, isEarly = false): NoticeTexts {
  if (isEarly) {
    // The user has probably sent the link to somebody already, so they must know when nobody else can open it.
    const body = scope === 'private' ? linkBodies.private : 'recorder_toast_upload_finished_body';
    return { title: 'recorder_toast_upload_finished_title', body };
  }
  if (scope === 'with-image') {
    return { title: 'recorder_toast_screenshot_and_link_title', body: 'recorder_toast_screenshot_and_link_body' };
  }
  const title = of === 'video' ? 'recorder_recording_saved_to_cloud' : 'recorder_screenshot_saved_to_cloud';
  return { title, body: linkBodies[scope] };
}

export const failedTexts = (reason: string, isEarly = false): NoticeTexts => ({
  title: isEarly ? 'recorder_upload_failed_link_dead_title' : 'recorder_upload_failed',
  body: `recorder_upload_failed_${reason}`,
});

export type QuickSaveOutcome = Extract<QuickSaveNotice, { phase: 'copied' | 'failed' | 'cancelled' }>;

export function quickSaveTexts(notice: QuickSaveOutcome): NoticeTexts {
  if (notice.phase === 'cancelled') return abandonedTexts;
  if (notice.phase === 'copied') return copiedTexts(notice.kind, notice.link, notice.early);
  return failedTexts(notice.reason, notice.early);
}
