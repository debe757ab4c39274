// @vitest-environment jsdom

import { beforeEach, describe, expect, it, vi } from 'vitest';
import { DAY_MS } from '../../../common/durations';
import { authSliceActions } from '../../auth/authSlice';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import * as drafts from '../../composer/drafts/serverDrafts';
import { setMessageBody } from '../../composer/send/draftActions';
import { driveActions } from '../../drive/state/driveSlice';
import { driveServer } from '../../drive/testing/driveServer';
import { aDriveConfig } from '../../drive/testing/testRecords';
import { Conf } from '../../foundation/config/Conf';
import { store } from '../../foundation/store/store';
import * as downloads from '../../media/downloadAttachment';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import * as clips from '../../screencapture/requests/startClipReplyAsync';
import type { Chat, Message } from '../../server/chatAdapters/records';
import { aChat, aMessage } from '../../server/chatAdapters/testRecords';
import { messageActionContext } from '../row/messageActionContext';
import { addMessages } from '../store/messageUpdates';
import type { MenuFlags } from './buildMessageMenu';
import { isBackupChoosable } from './isBackupChoosable';
import { replyQuote } from './messageDrafts';
import { messageMenuFlags } from './messageMenuFlags';
import { handleMenuAction } from './messageRowActions';

/** These tests have no composer, so the function that focuses it is mocked. */
vi.mock('../../composer/focus/focusComposer');

/**
 * The signed-in user's ID. Messages that spread `own` have this user as their author.
 */
const ME = 7;
/**
 * The tests share one store, so `beforeEach` has to reset it and sign in again.
 */
const { dispatch, getState } = store;

/**
 * Signs in and selects the chat `G5`. A test can call this again to apply other settings or chat
 * fields after the sign-in in `beforeEach`.
 */
function signIn(conf: Partial<Conf> = {}, chat: Partial<Chat> = {}): void {
  // The settings are merged into a `Conf`, then spread, so the store receives a plain object and
  // not a class instance.
  const given = new Conf();
  given.merge({ EnableChatReaction: true, EnableReaction: true, AllowEditChatMessages: true, ...conf });
  dispatch(
    authSliceActions.setCredentials({
      sessionId: 't',
      currentUserId: ME,
      isLoggedIn: true,
      domain: 'acme.example.com',
      conf: { ...given },
    }),
  );
  dispatch(addChats({ G5: aChat(chat) }));
  dispatch(navigationSliceActions.selectChat('G5'));
}

/**
 * Has a server ID by default, so it counts as sent. A case that passes `serverId: null` gets a
 * message that is still being sent.
 */
const message = (fields: Partial<Message> = {}) =>
  aMessage({ id: 'm1', serverId: 77, createdAt: Date.now(), message: 'Good morning', ...fields });
/**
 * Reads the store on each call, so the flags reflect whatever the test has dispatched before.
 */
const flagsOf = (fields: Partial<Message>) => messageMenuFlags(messageActionContext(getState(), message(fields)));
const own = { userId: ME };
const file = {
  id: 3,
  name: 'plan.pdf',
  downloadUrl: 'https://acme.example.com/3',
  mlink: 'https://acme.example.com/w',
};

// The reset comes before the sign-in, so that it can't clear the new credentials or the selected
// chat.
beforeEach(() => {
  localStorage.clear();
  dispatch({ type: 'navigation/resetStates' });
  signIn();
});

describe('the menu of a message', () => {
  it.each<[string, Partial<Message>, MenuFlags]>([
    [
      'offers everybody to save a message and to reply in a thread',
      {},
      { canReplyInThread: true, canReply: false, canSave: true, canMarkUnread: true, canEdit: false },
    ],
    [
      'lets only the author edit and delete a message',
      own,
      { canEdit: true, canResend: true, canDelete: true, canMarkUnread: false },
    ],
    [
      'does not reveal a text that the user must confirm first',
      { isReadReceipt: true },
      { canForward: false, canCopyMessage: false, canTranslate: false, canReplayAnimation: false, canCopyLink: true },
    ],
    [
      'offers no deletion and no second attempt while a message is being sent',
      { ...own, serverId: null },
      { canResend: false, canDelete: false },
    ],
    [
      'offers no changes to a call',
      { ...own, message: 'https://acme.example.com/msc/12' },
      { canEdit: false, canResend: false, canAddReaction: false },
    ],
    ['offers no translation of a translated message', { translatedText: 'Guten Morgen' }, { canTranslate: false }],
    [
      'offers a translation if the last one was the same as the text',
      { translatedText: 'Good  morning' },
      { canTranslate: true },
    ],
    [
      'offers no thread for a reply to a deleted message',
      { repliedMsg: { isDeleted: true } as never },
      { canReplyInThread: false },
    ],
    [
      'offers to download the files of a message',
      { attachment: file, attachments: [file, file] as never },
      { canDownload: true, downloadAll: true, canOpenInWeb: true },
    ],
  ])('the menu %s', (_what, fields, expected) => {
    // Compares only the flags that a case lists. Other flags may have any value, so adding a flag
    // doesn't break these cases.
    expect(flagsOf(fields)).toMatchObject(expected);
  });

  it('offers no reply in a direct chat if the company allows messages only in groups', () => {
    // The chat must not be a channel, because `canReply` is false in channels anyway. The message
    // is the user's own plain text, so `canResend` is false here only because of the setting.
    signIn({ AllowPrivateChats: false }, { isGroupChat: false, isChannel: false, convSubType: null });
    expect(flagsOf(own)).toMatchObject({ canReply: false, canResend: false });
  });

  it('offers a summary for a message that has replies', () => {
    // Replies to server ID 77, which is the message that should offer a summary.
    const reply = aMessage({ id: 'm2', serverId: 78, repliedMsg: { id: 77 } as never });
    dispatch(addMessages({ m2: reply }));
    signIn({}, { messageIds: ['m1', 'm2'] });
    dispatch({ type: 'askAi/askAiSettingsLoaded', payload: { summariesEnabled: true } });
    // Message 77 has the reply `m2`, while nothing replies to 79. Both are checked with the same
    // settings, so the reply alone makes the difference.
    expect([77, 79].map((serverId) => flagsOf({ serverId }).canSummarizeThread)).toEqual([true, false]);
  });

  it('a backup person can be chosen until two weeks after an important message, unless one was already notified', () => {
    // With a creation time of 0, the second argument of `isBackupChoosable` equals the age of the
    // message. The time 0 isn't mistaken for a missing one, because the function compares with
    // null.
    const important = message({ isImportant: true, createdAt: 0 });
    const escalation = { state: 'notified' } as never;
    // The limit is inclusive: exactly 14 days is accepted, and one millisecond more is refused.
    expect(isBackupChoosable(important, 14 * DAY_MS)).toBe(true);
    expect(isBackupChoosable(important, 14 * DAY_MS + 1)).toBe(false);
    // One day is well within the limit, so the refusal comes from the state, which is no longer
    // `pending`.
    expect(isBackupChoosable({ ...important, escalation }, DAY_MS)).toBe(false);
  });
});

describe("choosing an entry in a message's menu", () => {
  const row = { openReactionPicker: vi.fn(), requestDelete: vi.fn() };
  const choose = (action: string, fields: Partial<Message> = {}) =>
    dispatch(handleMenuAction(message(fields), { action }, row));

  it('when the user replies to a message, quotes its beginning on one line', () => {
    // The line break `\r\n` becomes a single space. The limit of 250 characters then holds 100
    // times `a`, the space and 149 times `b`.
    const text = `${'a'.repeat(100)}\r\n${'b'.repeat(200)}`;
    expect(replyQuote(message({ message: text, isImportant: true }))).toMatchObject({
      message: `${'a'.repeat(100)} ${'b'.repeat(149)}`,
      ackType: 'T',
      attachment: {},
    });
    // A text of spaces is empty after trimming, so the file's name is quoted instead. The preview
    // falls back to `previewUrl1` because there is no `previewUrl2`.
    const image = { id: 3, name: 'tent.png', previewUrl1: '/small', contentType: 'image/png' };
    expect(replyQuote(message({ message: ' ', attachment: image }))).toMatchObject({
      message: 'tent.png',
      attachment: { id: 3, previewUrl: '/small' },
    });
  });

  it('records a clip as a reply to the chosen message', () => {
    const ask = vi.spyOn(clips, 'startClipReplyAsync');
    // A direct chat, whose name is passed on without the `#` that a group's name gets.
    dispatch(addChats({ P9: aChat({ id: 'P9', teamId: 9, isGroupChat: false, name: 'Ben Ode' }) }));
    // The message is the same both times. Only the selected chat changes, and the room of the
    // request follows it.
    for (const chatId of ['G5', 'P9']) {
      dispatch(navigationSliceActions.selectChat(chatId));
      choose('reply_with_clip');
    }
    // 77 is the server ID that `message` sets by default. The clip is sent as a thread reply in
    // the direct chat too.
    const place = { parentMessageId: 77, inThread: true };
    expect(ask.mock.calls).toEqual([
      [{ roomId: 5, roomName: `#${getState().chats.byId.get('G5')?.name}`, ...place }],
      [{ roomId: 9, roomName: 'Ben Ode', ...place }],
    ]);
  });

  it('puts a message that the user wants to send again into the composer, below the existing draft', () => {
    const saved = vi.spyOn(drafts, 'scheduleDraftSave');
    // An existing draft is needed to see that the text is added after a `<br>` and doesn't replace
    // what was written.
    dispatch(setMessageBody('Half written', 'G5'));
    choose('resend', {
      ...own,
      message: 'Fish &amp; chips @9',
      mentionTags: { 9: { id: '9', mentionName: 'Ben' } as never },
    });
    const { messageBody } = getState().chats.byId.get('G5') as Chat;
    expect(messageBody).toMatch(/^Half written<br>Fish &amp; chips <kv-mention .*data-id="9"/);
    // The saved draft must be the same HTML that the composer now holds.
    expect(saved).toHaveBeenCalledWith({ chatId: 'G5', roomId: 5, html: messageBody });
  });

  it('downloads only files that are not being downloaded yet', () => {
    // Replaced by an empty function, so the test only collects the requested files and downloads
    // nothing.
    const download = vi.spyOn(downloads, 'downloadAttachment').mockImplementation(() => {});
    // Marks file 2 of message `m1` as 40 percent downloaded. Of the files 1, 2 and 4, the menu
    // action should therefore request only 1 and 4.
    dispatch({ type: 'fileDownloads/fileDownloadProgress', payload: { id: 'm1', fileId: 2, percent: 40 } });
    choose('download_attachment', { attachments: [1, 2, 4].map((id) => ({ ...file, id })) as never });
    expect(download.mock.calls.map(([{ fileId }]) => fileId)).toEqual([1, 4]);
  });

  it('offers to save the files of a message to Drive if the user has access to Drive', async () => {
    driveServer({});
    // The second file has nothing but an ID, so it shows the fallbacks: the name `File` and the
    // size 0.
    const files = { attachment: file, attachments: [file, { id: 4 }] as never };
    // Having files isn't enough. The flag stays false until the Drive configuration is loaded, and
    // a message without files doesn't get it even then.
    expect(flagsOf(files).canSaveToDrive).toBe(false);
    dispatch(driveActions.bootStarted('a'));
    dispatch(driveActions.configLoaded({ account: 'a', config: aDriveConfig() }));
    expect([flagsOf(files), flagsOf({})].map((flags) => flags.canSaveToDrive)).toEqual([true, false]);
    choose('save_to_drive', files);
    const picked = [
      { id: '3', name: 'plan.pdf', size: 0 },
      { id: '4', name: 'File', size: 0 },
    ];
    // Polls the store, so the test doesn't depend on the picker being open as soon as `choose`
    // returns. The IDs arrive as strings, although the message and its files have numbers.
    await vi.waitFor(() => expect(getState().drive.picker).toEqual({ kind: 'save', messageId: '77', files: picked }));
  });

  it('calls `requestDelete` when the user chooses "Delete"', () => {
    choose('delete');
    expect(row.requestDelete).toHaveBeenCalledWith(expect.objectContaining({ id: 'm1' }));
    // Every plain object inherits a `constructor`. Such a name must be ignored like an unknown
    // action.
    expect(() => choose('constructor')).not.toThrow();
  });
});
