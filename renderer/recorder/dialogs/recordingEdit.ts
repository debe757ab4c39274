/*
 * Turns a recording into the values of an edit form, and an edited form into the set of changes to
 * save. `editFormOf` gives the starting values, and `editChanges` compares a later form with them.
 */
import type { Recording } from '../service/recorderRecords';
import type { RecordingChanges } from '../service/recordingCalls';

export interface EditForm {
  title: string;
  description: string;
  ctaLabel: string;
  ctaUrl: string;
  allowDownload: boolean;
}

/**
 * A missing `allow_download` counts as allowed. Only an explicit false turns the option off.
 */
export const editFormOf = (recording: Recording): EditForm => ({
  title: recording.title,
  description: recording.description ?? '',
  ctaLabel: recording.cta_label ?? '',
  ctaUrl: recording.cta_url ?? '',
  allowDownload: recording.allow_download !== false,
});

/** Returns only the changed fields. If either the label or the link of the call to action has changed, returns both. */
export function editChanges(initial: EditForm, form: EditForm, canToggleDownload: boolean): RecordingChanges {
  const [title, ctaLabel, ctaUrl] = [form.title.trim(), form.ctaLabel.trim(), form.ctaUrl.trim()];
  const hasNewAction = ctaLabel !== initial.ctaLabel || ctaUrl !== initial.ctaUrl;
  // Spreading false adds nothing, so a field whose condition fails is absent from the result.
  return {
    ...(title !== initial.title && { title }),
    ...(form.description !== initial.description && { description: form.description }),
    ...(hasNewAction && { ctaLabel, ctaUrl }),
    ...(canToggleDownload && form.allowDownload !== initial.allowDownload && { allowDownload: form.allowDownload }),
  };
}

/**
 * Spaces around the link are ignored, but a space inside it or an empty text fails.
 */
export const isValidLink = (text: string): boolean => /^https?:\/\/\S+$/i.test(text.trim());
