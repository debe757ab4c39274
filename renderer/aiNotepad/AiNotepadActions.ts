/*
 * Collects the notepad's functions in one object and puts it into a late-bound slot. Code
 * elsewhere can then reach them through lateBound without importing the notepad's modules, which
 * keeps the import graph free of cycles. The slot is filled as a side effect of loading this
 * module, so it has to be loaded before the slot is used.
 */
import { lateBound } from '../foundation/lateBound';
import { toggleActionItemDoneAsync } from './actionItems/actionItemThunks';
import { loadActionItemsAsync, loadMyActionItemsAsync } from './actionItems/loadActionItems';
import { loadArtifactsAsync } from './artifacts/loadArtifacts';
import { regenerateArtifactAsync } from './artifacts/regenerate';
import { bootstrapAiNotepadAsync } from './bootstrapAiNotepadAsync';
import { transcribeTextAsync } from './capture/transcribeTextAsync';
import { createQuickNoteAsync } from './capture/typedNotes';
import { uploadAudioAsync } from './capture/uploadAudioAsync';
import { convertToMeetingNoteAsync, setMeetingPinnedAsync } from './list/changeMeeting';
import { deleteMeetingAsync, restoreMeetingAsync } from './list/deleteMeetingAsync';
import { loadMeetingAsync } from './list/loadMeetingAsync';
import { loadMeetingsAsync } from './list/loadMeetingsAsync';
import { loadPreferencesAsync, updatePreferenceAsync } from './preferences/preferenceThunks';
import { loadAudioUrlAsync } from './realtime/loadAudioUrlAsync';
import { subscribeMeetingChannelAsync, unsubscribeMeetingChannelAsync } from './realtime/meetingChannel';
import { subscribeAiNotepadInbox, unsubscribeAiNotepadInbox } from './realtime/notepadInbox';
import { loadTranscriptAsync } from './transcript/transcriptThunks';

/**
 * Notepad functions for code outside the notepad. Inside the notepad, importing this file would create a circular
 * import.
 */
export const AiNotepadActions = {
  loadMeetingsAsync,
  loadMeetingAsync,
  deleteMeetingAsync,
  restoreMeetingAsync,
  setMeetingPinnedAsync,
  convertToMeetingNoteAsync,
  bootstrapAiNotepadAsync,
  loadArtifactsAsync,
  loadTranscriptAsync,
  loadActionItemsAsync,
  loadMyActionItemsAsync,
  toggleActionItemDoneAsync,
  loadPreferencesAsync,
  updatePreferenceAsync,
  loadAudioUrlAsync,
  subscribeAiNotepadInbox,
  unsubscribeAiNotepadInbox,
  uploadAudioAsync,
  transcribeTextAsync,
  createQuickNoteAsync,
  subscribeMeetingChannelAsync,
  unsubscribeMeetingChannelAsync,
  regenerateArtifactAsync,
};

/**
 * Adds the slot's type to the foundation's interface without the foundation importing the notepad.
 * The type is taken from the object itself, so a function added to the object is typed here too.
 * This block has no effect at run time.
 */
declare module '../foundation/lateBound' {
  interface LateBoundSlots {
    AiNotepadActions: typeof AiNotepadActions;
  }
}

// Must stay below the object, because a const cannot be read before its declaration has run.
lateBound.setAiNotepadActions(AiNotepadActions);
