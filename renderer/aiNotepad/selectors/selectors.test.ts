/*
 * Tests the notepad selectors against states that are built by running slice actions through
 * `notepadAfter`, so reducers and selectors are checked together. `after` turns a list of actions
 * into a root state, and `having` does the same for a single note 1 with the given fields. The
 * cases cover the pinned order, the rights to a note, the detection of content and the reasons
 * that block recording.
 */
import { expect, test } from 'vitest';
import * as slice from '../aiNotepadSlice';
import * as read from '../notepadSelectors';
import type { NotepadMeeting } from '../records/meetingRecords';
import { aNote, notepadAfter, rootOf } from '../testRecords';

type Actions = Parameters<typeof notepadAfter>[0];
const after = (...actions: Actions) => rootOf(notepadAfter(actions));
const having = (fields: Partial<NotepadMeeting>) => after(slice.meetingUpserted(aNote(1, fields)));

test('puts pinned notes first, and returns the same array if that changes nothing', () => {
  const state = after(
    slice.notesHydrated({ meetings: [aNote(1), aNote(2, { pinned: true }), aNote(3, { pinned_at: 'x' })] }),
  );
  // Note 3 has just a timestamp and still counts as pinned. Notes 2 and 3 keep their order, and
  // note 1 moves behind them.
  expect(read.selectMeetingListPinnedFirst(state).map(({ id }) => id)).toEqual([2, 3, 1]);
  // The explicit false overrides the timestamp, so nothing is pinned. `toBe` checks for the same
  // array, which an equal copy would fail.
  const plain = having({ pinned: false, pinned_at: 'x' });
  expect(read.selectMeetingListPinnedFirst(plain)).toBe(read.selectMeetingList(plain));
});

// The second value of each row follows the order of `rules` below, so a change to one needs the
// same change to the other. In the fourth row, viewing without managing still allows removing
// members. In the third row, the trash takes away each right except deleting.
test.each<[Partial<NotepadMeeting>, boolean[]]>([
  [{}, [true, true, true, true, false, true]],
  [{ can_edit: false }, [false, false, false, false, false, true]],
  [{ deleted_at: 'x', can_leave: true }, [false, false, false, false, false, true]],
  [{ can_manage_sharing: false, can_view_sharing: true }, [true, false, true, true, false, true]],
  [{ can_remove_members: false, can_leave: true, can_delete: false }, [true, true, true, false, true, false]],
])(
  "for a note with %j, the user's rights to edit, share, see members, remove members, leave and delete are %j",
  (fields, rights) => {
    const state = having(fields);
    const rules = [
      read.selectCanEditMeeting,
      read.selectCanManageSharing,
      read.selectCanViewSharing,
      read.selectCanRemoveMembers,
      read.selectCanLeaveMeeting,
      read.selectCanDeleteMeeting,
    ];
    // The note is created with the number 1 but looked up with the string '1'. The rights that are
    // false for unknown notes would fail here if that lookup found nothing.
    expect(rules.map((rule) => rule(state, '1'))).toEqual(rights);
  },
);

test("detects whether a note has text or an image, including text that isn't saved yet", () => {
  const emptied = notepadAfter([
    slice.meetingUpserted(aNote(1, { notes_html: '<p>a</p>' })),
    slice.noteDraftChanged({ meetingId: 1, draft: '' }),
  ]);
  expect(read.selectNoteHasContent(having({ notes_html: '<p>a</p>' }), 1)).toBe(true);
  expect(read.selectNoteHasContent(having({ notes_html: '<p><img src="a"></p>' }), 1)).toBe(true);
  // The empty draft wins over the saved text, so the note counts as empty.
  expect(read.selectNoteHasContent(rootOf(emptied), 1)).toBe(false);
  // A non-breaking space alone counts as content in this quick note.
  expect(read.selectNoteHasContent(having({ notes_html: '<p>&nbsp;</p>', source: 'quick_note' }), 1)).toBe(true);
  expect(read.selectNoteHasContent(after(), 1)).toBe(false);
});

test("returns the reason why meetings can't be recorded", () => {
  const on = [slice.featureEnabledSet(true), slice.configLoaded({})];
  const reason = (...actions: Actions) => read.selectRecordBlockReason(after(...actions), true);
  expect(read.selectRecordBlockReason(after(...on), false)).toBe('ai_notepad_dictation_desktop_only');
  // Without the two actions in `on`, the feature isn't enabled, and that gives the admin reason.
  expect(reason()).toBe('ai_notepad_prefs_capture_disabled_admin');
  expect(reason(...on)).toBeNull();
  const off = { meeting_detection_enabled: false };
  expect(reason(...on, slice.preferencesLoaded(off))).toBe('ai_notepad_record_meeting_needs_detection');
  // Detection is still off here, but the required consent notice lifts the block.
  expect(reason(...on, slice.preferencesLoaded({ ...off, consent_notice_required: true }))).toBeNull();
});
