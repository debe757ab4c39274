/*
 * Combines fixed recorder settings and capabilities with one person's stored preferences. The
 * person's visibility fills both default fields under `preferences`, while the default under
 * `settings` stays "private" whatever the person chose.
 */
import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { preferencesOf } from './recordings';

export function recorderConfig(company: Company, person: Person) {
  // This read also stores the default preferences for a person who has none yet.
  const { visibility, transcribe, notifyFirstView } = preferencesOf(company, person);
  return {
    enabled: true,
    settings: {
      public_links_enabled: true,
      public_link_max_days: 30,
      allow_downloads: true,
      transcription_enabled: true,
      ai_summary_enabled: true,
      max_upload_size_mb: 2000,
      default_visibility: 'private',
    },
    preferences: {
      default_visibility: visibility,
      own_default_visibility: visibility,
      visibility_enforced: false,
      default_transcribe: transcribe,
      notify_first_view: notifyFirstView,
    },
    capabilities: {
      upload: true,
      share: true,
      public_links: true,
      send_to_chat: true,
      send_to_chat_grants_access: false,
      handoffs: ['training', 'sop', 'ticket', 'bug', 'library', 'practice'],
    },
  };
}
