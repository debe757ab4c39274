/*
 * Describes the notepad's configuration from the server: the company's settings, the engine for
 * transcription, the user's own preferences and the templates for notes. The schemas are loose at
 * every level, so settings that this app doesn't know yet are kept. `NotepadConfig` is the flatter
 * form without the `ai_notepad` wrapper.
 */
import { z } from 'zod';
import {
  listOf,
  nullishFlag,
  nullishText,
  number,
  optionalFlag,
  optionalNumber,
  optionalText,
  text,
  textList,
} from '../../server/apiSchemas/schemaParts';
import type { RecordOf } from './RecordOf';

/** The company's settings for the notepad. */
export const NotepadSettings = z.looseObject({
  audio_overview_enabled: optionalFlag,
  meeting_chat_enabled: optionalFlag,
  output_formats_enabled: optionalFlag,
  content_revision_enabled: optionalFlag,
  meeting_comparison_enabled: optionalFlag,
  sharing_enabled: optionalFlag,
  automations_enabled: optionalFlag,
  max_upload_size_mb: optionalNumber,
  default_meeting_source: optionalText,
  default_template_id: nullishText,
  auto_process_on_upload: optionalFlag,
  retention_days: optionalNumber,
  capture_enabled: optionalFlag,
  default_meeting_detection_enabled: optionalFlag,
  default_auto_capture: optionalText,
  consent_notice_required: optionalFlag,
  consent_notice_text: optionalText,
  max_retain_audio_days: optionalNumber,
  default_retain_audio_days: optionalNumber,
  default_transcription_language: optionalText,
});
export type NotepadSettings = RecordOf<typeof NotepadSettings>;

/**
 * Only `engine` is required. Any value other than the two listed makes the object invalid, and
 * with it a whole `configResponse` that contains it, because `optional()` there accepts a missing
 * object but not an invalid one.
 */
export const TranscriptionSettings = z.looseObject({
  engine: z.enum(['cloud', 'on_device']),
  provider: nullishText,
  recommended: optionalText,
  available_engines: textList.optional(),
  reason: nullishText,
  relay: z.looseObject({ url: text, protocol: optionalNumber }).nullish(),
});
export type TranscriptionSettings = RecordOf<typeof TranscriptionSettings>;

/**
 * `settings` must be there, but can be empty: { ai_notepad: { settings: {} } } is valid.
 */
export const configResponse = z.looseObject({
  ai_notepad: z.looseObject({
    enabled: optionalFlag,
    settings: NotepadSettings,
    transcription: TranscriptionSettings.optional(),
  }),
});

export interface NotepadConfig {
  /**
   * Required here but optional in `configResponse`, so code that builds this object has to decide
   * what a missing value means.
   */
  enabled: boolean;
  settings: NotepadSettings;
  /**
   * Null if there are no transcription settings, whereas the response leaves the field out.
   */
  transcription: TranscriptionSettings | null;
}

/** The user's own settings for the notepad. A request contains only the changed settings. */
export const NotepadPreferences = z.looseObject({
  user_id: optionalText,
  business_id: optionalText,
  meeting_detection_enabled: optionalFlag,
  auto_capture: z.enum(['off', 'prompt', 'auto']).optional(),
  default_notebook_id: nullishText,
  default_language: nullishText,
  default_template_id: nullishText,
  retain_audio_days: optionalNumber,
  notify_on_ready: optionalFlag,
  consent_notice_required: optionalFlag,
  capture_consent_granted: optionalFlag,
  action_items_to_tasks: nullishFlag,
  policy: z
    .looseObject({
      capture_enabled: optionalFlag,
      max_retain_audio_days: optionalNumber,
      consent_notice_text: optionalText,
      /** Names of the settings that only the company's administrator can change. */
      admin_owned: textList.optional(),
    })
    .optional(),
});
export type NotepadPreferences = RecordOf<typeof NotepadPreferences>;

/**
 * `id` must be a number here, although `default_template_id` is read as text in the settings, the
 * preferences and the list of templates. Convert one of them before comparing the two, as a strict
 * comparison of 5 and '5' is false.
 */
export const NoteTemplate = z.looseObject({
  id: number,
  name: text,
  description: nullishText,
  category: nullishText,
  system_template: optionalFlag,
  usage_count: optionalNumber,
  sections: z.array(z.looseObject({ title: text, type: optionalText })).optional(),
});
export type NoteTemplate = RecordOf<typeof NoteTemplate>;

export const noteTemplatesResponse = z.looseObject({
  templates: listOf(NoteTemplate),
  default_template_id: nullishText,
});
