/*
 * Supplies the notepad's settings, which are the same for every company, and the preferences of
 * each person. Preferences start from defaults and live in the company's notepad state, keyed by
 * the Person object. The limits and the notice text appear in both results, so a change to a
 * number such as the 90 days must be made twice.
 */
import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { notepadOf } from './notes';

const NOTICE = 'This meeting is being written down by me, to share notes afterwards.';

export const notepadConfig = () => ({
  enabled: true,
  settings: {
    audio_overview_enabled: true,
    meeting_chat_enabled: true,
    output_formats_enabled: true,
    content_revision_enabled: true,
    sharing_enabled: true,
    automations_enabled: true,
    auto_process_on_upload: true,
    max_upload_size_mb: 500,
    default_meeting_source: 'upload',
    default_template_id: '11',
    retention_days: 365,
    capture_enabled: true,
    default_meeting_detection_enabled: true,
    default_auto_capture: 'prompt',
    consent_notice_required: false,
    consent_notice_text: NOTICE,
    max_retain_audio_days: 90,
    default_retain_audio_days: 30,
    default_transcription_language: 'en-US',
  },
  transcription: { engine: 'on_device', provider: null, recommended: 'on_device', available_engines: ['on_device'] },
});

/**
 * Returns the stored object itself, not a copy, so a caller that changes it changes the person's
 * preferences.
 */
export function preferencesOf(company: Company, person: Person): Record<string, unknown> {
  const { preferences } = notepadOf(company);
  const own = preferences.get(person) ?? {
    user_id: String(person.id),
    business_id: String(company.seed.id),
    meeting_detection_enabled: true,
    auto_capture: 'prompt',
    default_notebook_id: null,
    default_language: 'en-US',
    default_template_id: '11',
    retain_audio_days: 30,
    notify_on_ready: true,
    consent_notice_required: false,
    capture_consent_granted: false,
    action_items_to_tasks: false,
    policy: { capture_enabled: true, max_retain_audio_days: 90, consent_notice_text: NOTICE, admin_owned: [] },
  };
  // Keeps the defaults from the first call, so that later calls return the same object.
  preferences.set(person, own);
  return own;
}
