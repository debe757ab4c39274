/*
 * Stores the settings, the note templates, the upcoming calendar events and the customer accounts.
 * Values restored from the last run only fill gaps, so they can't replace what the server has
 * already sent. Templates and events also record when they were loaded, using the time that timed
 * puts into the action. What the user does with an event is kept by its ID, apart from the list of
 * meetings, so it outlasts a reload, except for the taken events.
 */
import type { PayloadAction } from '@reduxjs/toolkit';
import type { LinkableAccount } from '../records/accountRecords';
import type { NotepadPreferences, NotepadSettings, NoteTemplate } from '../records/settingsRecords';
import type { NotepadDraft } from './aiNotepadState';
import type { CaptureContext, TemplateShape } from './settingsState';
import { timed } from './timed';

/**
 * Accepts only positive whole numbers: "7" gives 7, while null, "auto", 0 and 2.5 all give null.
 */
function toTemplateId(value: unknown): number | null {
  const id = value === null ? 0 : Number(value);
  return Number.isInteger(id) && id > 0 ? id : null;
}

export const settingsReducers = {
  configLoaded(state: NotepadDraft, { payload }: PayloadAction<NotepadSettings>) {
    state.config = payload;
  },
  featureEnabledSet(state: NotepadDraft, { payload }: PayloadAction<boolean>) {
    state.featureEnabled = payload;
    state.configReceived = true;
  },
  /** Restores the settings of the last run, which apply until the server responds. */
  settingsHydrated(
    state: NotepadDraft,
    { payload }: PayloadAction<Pick<NotepadDraft, 'config' | 'preferences' | 'consentGranted'>>,
  ) {
    state.config ??= payload.config;
    // Preferences and consent are restored together. Once preferences are present, the stored
    // consent is ignored too.
    if (state.preferences) return;
    state.preferences = payload.preferences;
    state.consentGranted = payload.consentGranted;
  },
  preferencesLoaded(state: NotepadDraft, { payload }: PayloadAction<NotepadPreferences>) {
    state.preferences = payload;
  },
  preferenceUpdated({ preferences }: NotepadDraft, { payload }: PayloadAction<Partial<NotepadPreferences>>) {
    // Without loaded preferences there is nothing to change, so the update is dropped.
    if (preferences) Object.assign(preferences, payload);
  },
  consentGrantedSet(state: NotepadDraft, { payload }: PayloadAction<boolean>) {
    state.consentGranted = payload;
  },

  noteTemplatesRequested({ noteTemplates }: NotepadDraft) {
    noteTemplates.status = 'loading';
  },
  noteTemplatesLoaded: timed<{ templates: NoteTemplate[]; defaultTemplateId?: string | null }>(
    (state, { templates, defaultTemplateId = null }, now) => {
      state.noteTemplates = { status: 'ready', items: templates, defaultTemplateId, fetchedAt: now };
    },
  ),
  noteTemplatesUnavailable({ noteTemplates }: NotepadDraft) {
    // After a failed reload, the templates loaded earlier remain usable. Only if none were ever
    // loaded, with fetchedAt still null, do they count as unavailable.
    noteTemplates.status = noteTemplates.fetchedAt === null ? 'unavailable' : 'ready';
  },

  upcomingMeetingsLoaded: timed<Pick<NotepadDraft['upcoming'], 'meetings' | 'enabled' | 'nextPollInSeconds'>>(
    ({ upcoming }, loaded, now) => {
      Object.assign(upcoming, loaded, { fetchedAt: now, takenEventIds: [] });
      for (const { calendar_event_id: eventId, note_template_id: templateId } of loaded.meetings)
        if (eventId && templateId !== undefined) upcoming.rememberedShapes[eventId] = toTemplateId(templateId);
    },
  ),
  upcomingMeetingPrompted(
    { upcoming: { promptedEventIds } }: NotepadDraft,
    { payload: { calendarEventId } }: PayloadAction<{ calendarEventId: string }>,
  ) {
    if (!promptedEventIds.includes(calendarEventId)) promptedEventIds.push(calendarEventId);
  },
  upcomingNoteShapeChosen(
    { upcoming }: NotepadDraft,
    { payload: { calendarEventId, shape } }: PayloadAction<{ calendarEventId: string; shape: TemplateShape }>,
  ) {
    if (calendarEventId) upcoming.shapePicks[calendarEventId] = shape;
  },
  /**
   * Sets the calendar event that is being recorded. After the recording, the app doesn't offer to record this event
   * again until the calendar has been loaded again.
   */
  captureContextSet(state: NotepadDraft, { payload }: PayloadAction<CaptureContext | null>) {
    // Read before the context is replaced, because the ID would be lost afterwards. Only clearing
    // the context marks an event as taken; switching straight to another context doesn't.
    const endedEventId = payload ? null : state.captureContext?.calendarEventId;
    state.captureContext = payload;
    const { takenEventIds } = state.upcoming;
    if (endedEventId && !takenEventIds.includes(endedEventId)) takenEventIds.push(endedEventId);
  },

  zedavCsRequested({ zedavCs }: NotepadDraft) {
    zedavCs.status = 'loading';
  },
  zedavCsAvailable(state: NotepadDraft, { payload: { accounts } }: PayloadAction<{ accounts: LinkableAccount[] }>) {
    state.zedavCs = { status: 'available', accounts };
  },
  zedavCsUnavailable(state: NotepadDraft) {
    state.zedavCs = { status: 'unavailable', accounts: [] };
  },
  /**
   * Called when the app couldn't find out whether the company uses customer accounts. The app will ask the server
   * again.
   */
  zedavCsProbeFailed({ zedavCs }: NotepadDraft) {
    // Changes only the status, so accounts that were loaded before stay, unlike in
    // zedavCsUnavailable.
    zedavCs.status = 'idle';
  },
};
