/*
 * Converts the server's settings, preferences and capabilities into the records that the
 * recorder's state holds, and decides what a missing value means. A flag compared with `!== false`
 * is on unless the server turns it off. A flag compared with `=== true` is off unless the server
 * turns it on.
 */
import type {
  RecorderCapabilitiesPayload,
  RecorderPreferencesPayload,
  RecorderSettingsPayload,
} from '../../server/apiSchemas/recorder';
import { normalizeRecordingVisibility } from '../recorderLabels';
import type { RecorderCapabilities, RecorderPreferences, RecorderSettings } from '../recorderSlice';

const LINK_DAYS = 30;

export function toRecorderSettings(settings: RecorderSettingsPayload): RecorderSettings {
  // A missing, zero or negative limit becomes 30 days, while 7 stays 7.
  const days = settings.public_link_max_days ?? 0;
  return {
    maxUploadSizeMb: settings.max_upload_size_mb ?? null,
    defaultVisibility: normalizeRecordingVisibility(settings.default_visibility),
    allowDownloads: settings.allow_downloads !== false,
    publicLinksEnabled: settings.public_links_enabled === true,
    publicLinkMaxDays: days > 0 ? days : LINK_DAYS,
    transcriptionEnabled: settings.transcription_enabled !== false,
    aiSummaryEnabled: settings.ai_summary_enabled !== false,
  };
}

/**
 * Keeps a missing visibility as null. `normalizeRecordingVisibility` would be given a value that
 * nobody has chosen.
 */
const visibilityOrNull = (value: string | null | undefined) =>
  value == null ? null : normalizeRecordingVisibility(value);

export function toRecorderPreferences(preferences: RecorderPreferencesPayload): RecorderPreferences {
  return {
    defaultVisibility: visibilityOrNull(preferences.default_visibility),
    ownDefaultVisibility: visibilityOrNull(preferences.own_default_visibility),
    defaultTranscribe: preferences.default_transcribe !== false,
    notifyFirstView: preferences.notify_first_view === true,
    visibilityEnforced: preferences.visibility_enforced === true,
  };
}

/**
 * Only an explicit true grants a capability, so an incomplete answer never permits more than the
 * server said.
 */
export function toRecorderCapabilities(capabilities: RecorderCapabilitiesPayload): RecorderCapabilities {
  return {
    upload: capabilities.upload === true,
    share: capabilities.share === true,
    publicLinks: capabilities.public_links === true,
    sendToChat: capabilities.send_to_chat === true,
    sendToChatGrantsAccess: capabilities.send_to_chat_grants_access === true,
    handoffs: capabilities.handoffs ?? [],
  };
}
