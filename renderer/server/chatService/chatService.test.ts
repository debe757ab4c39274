// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { chatService } from './chatService';
import * as composerExtras from './composerExtras';
import { startChat } from './rooms';
import { fakeServer } from './testRequests';
import * as webhooks from './webhooks';

// Vitest moves this call above the imports, so the replacement is in place before the service
// modules load sendForm. For the same reason the factory loads testForms with a dynamic import: a
// name imported at the top of the file could not be relied on at that point. The path must lead to
// the same module that the sending code imports, or the real sendForm stays in use. The rows for
// updateRoomPhoto and sendVoiceNote depend on forms being readable here, since they compare a form
// with a plain object in which a file appears as its name.
vi.mock('../transport/sendForm', () => import('../transport/testForms'));

/**
 * Puts the functions under test into one object, whose keys decide which rows the table below must
 * have. Both namespace imports contribute their runtime exports, so a new export in composerExtras
 * or webhooks becomes a key and needs a row, while exported interfaces such as NewPoll vanish and
 * need none. From ./rooms only startChat is added by name. Later entries win: if webhooks exported
 * a name that composerExtras also has, the earlier function would be replaced without notice and
 * its row would call the later one.
 */
const service = { ...chatService, ...composerExtras, ...webhooks, startChat };
/**
 * Shared by the updateRoomPhoto row and both sendVoiceNote rows. The photo row expects the name
 * given here, 'a.png', so renaming the file means changing that row too. The voice note rows
 * expect 'clip.webm' instead, because sendVoiceNote passes its own default file name to
 * FormData.append, and that argument takes precedence over the name of a File. The content plays
 * no part in the expected bodies, so one byte is enough.
 */
const file = new File(['x'], 'a.png');
/**
 * Passed as the first argument in each row. The final comparison expects 'Bearer token', which is
 * this value behind the scheme name, so the two strings have to change together.
 */
const T = 'token';

/**
 * The call, the expected method and path, and the expected body. If no body is expected, the request must have none or
 * an empty one.
 */
type Row = [call: () => Promise<unknown>, line: string, body?: object];

/**
 * The Record type makes the type checker demand exactly one row for each key of service, so a new
 * function without a row is a type error. Vitest strips types without checking them, so the test
 * run alone would not notice. The inputs are chosen to show conversions as well as addresses:
 * listRooms turns q ' a&b ' into q=a%26b, trimmed and encoded; listChannels drops a q of spaces;
 * createChannel leaves out the permission key other, the avatar's chosen and the blank photo id.
 * Calls that need a second set of options belong in variants.
 */
const requests: Record<keyof typeof service, Row> = {
  listRooms: [
    () => service.listRooms(T, { scope: 'all', page: 2, perPage: 20, q: ' a&b ', includeNoteToSelf: true }),
    'GET /rooms?scope=all&page=2&per_page=20&q=a%26b&include_note_to_self=true',
  ],
  openNoteToSelf: [() => service.openNoteToSelf(T), 'POST /rooms/note_to_self'],
  showRoom: [
    () => service.showRoom(T, 7, { beforeId: 5, aroundId: 6, limit: 50, threads: true, markRead: false }),
    'GET /rooms/7?before_id=5&around_id=6&limit=50&include_thread_replies=true&threads=true&mark_read=false',
  ],
  createRoom: [
    () => service.createRoom(T, { roomType: 'DIRECT', memberUserIds: [7, null, ''] }),
    'POST /rooms',
    { room_type: 'DIRECT', member_user_ids: [7], other_user_id: 7 },
  ],
  startChat: [
    () => service.startChat(T, [1, 2], ' Team ', true, { im_permission: 'B' }, ' p '),
    'POST /start_chat',
    {
      selected_user_ids: [1, 2],
      name: 'Team',
      create_new_conv_always: true,
      im_permission: 'B',
      photo_signed_id: 'p',
    },
  ],
  updateRoom: [() => service.updateRoom(T, 7, { name: 'N' }), 'PUT /rooms/7', { name: 'N' }],
  updateRoomPhoto: [() => service.updateRoomPhoto(T, 7, file, 'N'), 'PUT /rooms/7', { photo: 'a.png', name: 'N' }],
  deleteRoom: [() => service.deleteRoom(T, 7, { forAll: true }), 'DELETE /rooms/7?for_all=true'],
  markRead: [() => service.markRead(T, 7), 'PATCH /rooms/7/mark_read'],
  pinRoom: [() => service.pinRoom(T, 7), 'POST /rooms/7/pin'],
  unpinRoom: [() => service.unpinRoom(T, 7), 'DELETE /rooms/7/pin'],
  muteRoom: [() => service.muteRoom(T, 7, 99), 'POST /rooms/7/mute', { muted_until: 99 }],
  unmuteRoom: [() => service.unmuteRoom(T, 7), 'DELETE /rooms/7/mute'],
  getRoomPermissions: [() => service.getRoomPermissions(T, 7), 'GET /rooms/7/permissions'],
  updateRoomPermissions: [
    () => service.updateRoomPermissions(T, 7, { im_permission: 'G' }),
    'PATCH /rooms/7/permissions',
    { im_permission: 'G' },
  ],
  listMembers: [() => service.listMembers(T, 7, { page: 1, perPage: 100 }), 'GET /rooms/7/members?page=1&per_page=100'],
  addMembers: [() => service.addMembers(T, 7, { userIds: [1, 2] }), 'POST /rooms/7/members', { user_ids: [1, 2] }],
  updateMember: [() => service.updateMember(T, 7, 31, { role: 'admin' }), 'PUT /rooms/7/members/31', { role: 'admin' }],
  removeMember: [() => service.removeMember(T, 7, 31), 'DELETE /rooms/7/members/31'],
  mentionableUsers: [() => service.mentionableUsers(T, 7), 'GET /rooms/7/mentionable_users'],

  listMessages: [
    () => service.listMessages(T, 7, { afterId: 5, limit: 50, includeThreadReplies: true, markRead: true }),
    'GET /rooms/7/messages?after_id=5&limit=50&include_thread_replies=true',
  ],
  sendMessage: [
    () => service.sendMessage(T, 7, { body: 'Hi', clientUuid: 'u', parentMessageId: 4 }),
    'POST /rooms/7/messages',
    { body: 'Hi', parent_message_id: 4, client_uuid: 'u' },
  ],
  editMessage: [() => service.editMessage(T, 7, 9, { body: 'Hi' }), 'PUT /rooms/7/messages/9', { body: 'Hi' }],
  deleteMessage: [() => service.deleteMessage(T, 7, 9), 'DELETE /rooms/7/messages/9'],
  showThread: [
    () => service.showThread(T, 7, 9, { beforeId: 5, limit: 20, markRead: false }),
    'GET /rooms/7/messages/9/thread?before_id=5&limit=20&mark_read=false',
  ],
  listFiles: [() => service.listFiles(T, 7, { page: 2, perPage: 30 }), 'GET /rooms/7/files?page=2&per_page=30'],
  addReaction: [
    () => service.addReaction(T, 7, 9, { emoji: '👍' }),
    'POST /rooms/7/messages/9/reactions',
    { emoji: '👍' },
  ],
  removeReaction: [
    () => service.removeReaction(T, 7, 9, '#️⃣'),
    'DELETE /rooms/7/messages/9/reactions/%23%EF%B8%8F%E2%83%A3',
  ],
  createMedia: [
    () =>
      service.createMedia(T, 7, {
        mediaType: 'image',
        mimeType: 'image/png',
        originalFilename: 'a.png',
        fileSizeBytes: 9,
        widthPx: 3,
        heightPx: null,
      }),
    'POST /rooms/7/media',
    { media_type: 'image', mime_type: 'image/png', original_filename: 'a.png', file_size_bytes: 9, width_px: 3 },
  ],
  completeMedia: [() => service.completeMedia(T, 7, 3), 'PATCH /rooms/7/media/3/complete'],
  deleteMedia: [() => service.deleteMedia(T, 7, 3), 'DELETE /rooms/7/media/3'],
  acknowledgeMessage: [() => service.acknowledgeMessage(T, 7, 9), 'POST /rooms/7/messages/9/acknowledge'],
  getAcknowledgementReport: [
    () => service.getAcknowledgementReport(T, 7, 9),
    'GET /rooms/7/messages/9/acknowledgements',
  ],
  listImportantMessages: [() => service.listImportantMessages(T, 7), 'GET /rooms/7/important_messages'],
  translateMessage: [
    () => service.translateMessage(T, 7, 9, 'de'),
    'POST /rooms/7/messages/9/translate',
    { lang: 'de' },
  ],
  listMentions: [
    () => service.listMentions(T, { beforeId: null, limit: 20, roomId: 7 }),
    'GET /mentions?limit=20&room_id=7',
  ],
  searchMessages: [
    () => service.searchMessages(T, { q: 'plan', roomId: 7, senderId: 2, page: 1, perPage: 20 }),
    'GET /search?q=plan&mode=semantic&room_id=7&sender_id=2&page=1&per_page=20&include_unjoined=true',
  ],

  searchUsers: [
    () => service.searchUsers(T, 'Ann', null, { chatUsers: true, excludeIds: [1, 2] }),
    'GET /users/search?q=Ann&chat_users=1&exclude_ids=1%2C2',
  ],
  getSettings: [() => service.getSettings(T), 'GET /settings'],
  updateSettings: [
    () => service.updateSettings(T, { notification_sound: 'ping' }),
    'PUT /settings',
    { notification_sound: 'ping' },
  ],
  presenceHeartbeat: [
    () => service.presenceHeartbeat(T, 'online', { inUseFor: 40, device: 'd' }),
    'POST /presence/heartbeat',
    { state: 'online', in_use_for: 40, device: 'd' },
  ],
  presenceOffline: [() => service.presenceOffline(T), 'POST /presence/offline'],
  presenceOnline: [() => service.presenceOnline(T, { userIds: [1, 2] }), 'GET /presence/online?user_ids=1%2C2'],
  chatConfig: [() => service.chatConfig(T), 'GET /config'],
  authorizePusherChannel: [
    () => service.authorizePusherChannel(T, { socketId: '1.2', channelName: 'private-a' }),
    'POST /pusher/auth',
    { socket_id: '1.2', channel_name: 'private-a' },
  ],
  authorizePusherChannels: [
    () => service.authorizePusherChannels(T, { socketId: '1.2', channelNames: ['private-a', 'private-b'] }),
    'POST /pusher/auth/batch',
    { socket_id: '1.2', channel_names: ['private-a', 'private-b'] },
  ],
  markAllRoomsRead: [() => service.markAllRoomsRead(T), 'POST /rooms/mark_all_read'],
  getRoom: [() => service.getRoom(T, 7), 'GET /rooms/7?mark_read=false&limit=1'],
  listChannels: [
    () => service.listChannels(T, { q: ' ', filter: 'mine', sort: 'name', page: 1 }),
    'GET /channels?filter=mine&sort=name&page=1',
  ],
  getChannel: [() => service.getChannel(T, 7), 'GET /channels/7'],
  similarChannels: [() => service.similarChannels(T, 'plan'), 'GET /channels/similar?q=plan'],
  mentionableChannels: [() => service.mentionableChannels(T, 'plan'), 'GET /channels/mentionable?q=plan'],
  listChannelGroups: [() => service.listChannelGroups(T, ' ops '), 'GET /channels/groups?q=ops'],
  suggestChannelAvatar: [
    () => service.suggestChannelAvatar(T, { name: ' ops ', topic: ' ' }),
    'GET /channels/avatar_suggestion?name=ops',
  ],
  joinChannel: [() => service.joinChannel(T, 7), 'POST /channels/7/join'],
  createChannel: [
    () =>
      service.createChannel(T, {
        name: 'ops',
        topic: ' Ops ',
        isPublic: true,
        posting: 'everyone',
        memberUserIds: [1, 2],
        permissionCodes: { im_permission: 'G', other: 'X' },
        photoSignedId: ' ',
        avatar: { emoji: '🛠', color: 'red', chosen: true } as never,
      }),
    'POST /rooms',
    {
      room_type: 'channel',
      name: 'ops',
      is_public: true,
      posting: 'everyone',
      topic: 'Ops',
      member_user_ids: [1, 2],
      im_permission: 'G',
      avatar: { emoji: '🛠', color: 'red' },
    },
  ],
  updateRoomDetails: [() => service.updateRoomDetails(T, 7, { topic: 'N' }), 'PATCH /rooms/7', { topic: 'N' }],
  setChannelVisibility: [
    () => service.setChannelVisibility(T, 7, false),
    'PATCH /rooms/7/visibility',
    { is_public: false },
  ],
  archiveChannel: [() => service.archiveChannel(T, 7), 'POST /rooms/7/archive'],
  restoreChannel: [() => service.restoreChannel(T, 7), 'DELETE /rooms/7/archive'],
  convertGroupToChannel: [
    () => service.convertGroupToChannel(T, 7, { name: 'ops', userIds: [1] }),
    'POST /rooms/7/convert_to_channel',
    { name: 'ops', user_ids: [1] },
  ],
  listDeletedRooms: [() => service.listDeletedRooms(T, { page: 2 }), 'GET /deleted_rooms?page=2'],
  restoreDeletedRoom: [() => service.restoreDeletedRoom(T, 7), 'POST /deleted_rooms/7/restore'],
  listRoomGroups: [() => service.listRoomGroups(T), 'GET /room_groups'],
  createRoomGroup: [() => service.createRoomGroup(T, 'Work'), 'POST /room_groups', { name: 'Work' }],
  updateRoomGroup: [
    () => service.updateRoomGroup(T, 4, { collapsed: true }),
    'PATCH /room_groups/4',
    { collapsed: true },
  ],
  deleteRoomGroup: [() => service.deleteRoomGroup(T, 4), 'DELETE /room_groups/4'],
  setRoomGroup: [() => service.setRoomGroup(T, 7, 4), 'PUT /rooms/7/group', { room_group_id: 4 }],

  listThreads: [() => service.listThreads(T, { before: 5, limit: 20 }), 'GET /threads?before=5&limit=20'],
  followThread: [() => service.followThread(T, 7, 9), 'POST /rooms/7/messages/9/follow'],
  unfollowThread: [() => service.unfollowThread(T, 7, 9), 'DELETE /rooms/7/messages/9/follow'],
  markThreadRead: [() => service.markThreadRead(T, 7, 9), 'POST /rooms/7/messages/9/thread/read'],
  pinMessage: [() => service.pinMessage(T, 7, 9), 'POST /rooms/7/messages/9/pin'],
  unpinMessage: [() => service.unpinMessage(T, 7, 9), 'DELETE /rooms/7/messages/9/pin'],
  listPins: [() => service.listPins(T, 7), 'GET /rooms/7/pins'],
  saveMessage: [() => service.saveMessage(T, 7, 9), 'POST /rooms/7/messages/9/save'],
  unsaveMessage: [() => service.unsaveMessage(T, 7, 9), 'DELETE /rooms/7/messages/9/save'],
  removeSavedMessage: [() => service.removeSavedMessage(T, 9), 'DELETE /saved/9'],
  setMessageReminder: [
    () => service.setMessageReminder(T, 7, 9, 'tomorrow'),
    'POST /rooms/7/messages/9/reminder',
    { preset: 'tomorrow' },
  ],
  listSaved: [() => service.listSaved(T, { before: null, limit: 20 }), 'GET /saved?limit=20'],
  listReminders: [() => service.listReminders(T), 'GET /reminders'],
  cancelReminder: [() => service.cancelReminder(T, 3), 'DELETE /reminders/3'],
  forwardMessage: [
    () => service.forwardMessage(T, 7, 9, { roomIds: ['1', 2], note: ' ' }),
    'POST /rooms/7/messages/9/forward',
    { room_ids: [1, 2] },
  ],
  markMessageUnread: [() => service.markMessageUnread(T, 7, 9), 'POST /rooms/7/messages/9/mark_unread'],
  removeLinkPreview: [() => service.removeLinkPreview(T, 7, 9), 'DELETE /rooms/7/messages/9/link_preview'],

  getOwnStatus: [() => service.getOwnStatus(T), 'GET /status'],
  setOwnStatus: [
    () => service.setOwnStatus(T, { text: 'Away', expiresAt: 99 }),
    'PUT /status',
    { emoji: '', text: 'Away', expires_at: 99 },
  ],
  clearOwnStatus: [() => service.clearOwnStatus(T), 'DELETE /status'],
  listUserStatuses: [() => service.listUserStatuses(T, ['3', 'x', -1, 0, 4]), 'GET /users/statuses?ids=3,4'],
  setRoomNotifyLevel: [
    () => service.setRoomNotifyLevel(T, 7, 'default'),
    'PATCH /rooms/7/notifications',
    { level: 'default' },
  ],
  decideCard: [() => service.decideCard(T, 5, 'approve'), 'POST /cards/5/decide', { verdict: 'approve' }],
  getRoomOnShift: [() => service.getRoomOnShift(T, 7), 'GET /rooms/7/on_shift'],
  lookupOnShift: [() => service.lookupOnShift(T, { locationId: 3, role: '' }), 'GET /on_shift?location_id=3'],
  onShiftOptions: [() => service.onShiftOptions(T, { q: ' x ' }), 'GET /on_shift/options?q=x'],
  readOneMessage: [() => service.readOneMessage(T, 7, 9).catch(() => null), 'GET /rooms/7/messages/9'],
  readMemberList: [
    () => service.readMemberList(T, { fromRoomId: 0, roomId: '7' }),
    'POST /member_imports',
    { content: '', room_id: 7 },
  ],
  listMemberImportSources: [
    () => service.listMemberImportSources(T, { roomId: 7 }),
    'GET /member_imports/sources?room_id=7',
  ],

  createPoll: [
    () => service.createPoll(T, 7, { question: 'Q', options: ['a', 'b'], allowMultiple: 'true' as never }),
    'POST /rooms/7/polls',
    { question: 'Q', options: ['a', 'b'], allow_multiple: false },
  ],
  votePoll: [() => service.votePoll(T, 7, 3, [0, 2]), 'POST /rooms/7/polls/3/vote', { option_indexes: [0, 2] }],
  closePoll: [() => service.closePoll(T, 7, 3), 'POST /rooms/7/polls/3/close'],
  listScheduledMessages: [() => service.listScheduledMessages(T, 7), 'GET /rooms/7/scheduled_messages'],
  createScheduledMessage: [
    () => service.createScheduledMessage(T, 7, { body: 'Hi', sendAt: 'soon', parentMessageId: '42' }),
    'POST /rooms/7/scheduled_messages',
    { body: 'Hi', send_at: 'soon', parent_message_id: 42 },
  ],
  updateScheduledMessage: [
    () => service.updateScheduledMessage(T, 3, { sendAt: 'soon' }),
    'PATCH /scheduled_messages/3',
    { send_at: 'soon' },
  ],
  cancelScheduledMessage: [() => service.cancelScheduledMessage(T, 3), 'DELETE /scheduled_messages/3'],
  sendScheduledMessageNow: [() => service.sendScheduledMessageNow(T, 3), 'POST /scheduled_messages/3/send_now'],
  sendVoiceNote: [
    () => service.sendVoiceNote(T, 7, { audio: file, durationMs: 1234.6, parentMessageId: 9, alsoSendToChannel: true }),
    'POST /rooms/7/voice_notes',
    { audio: 'clip.webm', duration_ms: '1235', parent_message_id: '9', also_send_to_channel: 'true' },
  ],
  getRoomDraft: [() => service.getRoomDraft(T, 7), 'GET /rooms/7/draft'],
  saveRoomDraft: [
    () => service.saveRoomDraft(T, 7, { body: 'Hi' }),
    'PUT /rooms/7/draft',
    { body: 'Hi', mention_user_ids: [] },
  ],
  deleteRoomDraft: [() => service.deleteRoomDraft(T, 7), 'DELETE /rooms/7/draft'],
  getMentionAudience: [
    () => service.getMentionAudience(T, 7, '@all'),
    'POST /rooms/7/mention_audience',
    { body: '@all' },
  ],
  setMessageEscalation: [
    () => service.setMessageEscalation(T, 7, 9, { userId: '2', minutes: 15 }),
    'PUT /rooms/7/messages/9/escalation',
    { escalate_to_user_id: 2, escalate_after_minutes: 15 },
  ],
  clearMessageEscalation: [() => service.clearMessageEscalation(T, 7, 9), 'DELETE /rooms/7/messages/9/escalation'],
  getMessage: [() => service.getMessage(T, 7, 9), 'GET /rooms/7/messages/9'],

  listWebhooks: [() => service.listWebhooks(T, 7), 'GET /rooms/7/webhooks'],
  createWebhook: [() => service.createWebhook(T, 7, 'CI'), 'POST /rooms/7/webhooks', { name: 'CI' }],
  deleteWebhook: [() => service.deleteWebhook(T, 7, 3), 'DELETE /rooms/7/webhooks/3'],
};

/** More calls of the functions in `requests`, with other or missing options. */
const variants: Record<string, Row> = {
  'listRooms without a filter': [() => service.listRooms(T, { q: ' ', includeNoteToSelf: false }), 'GET /rooms'],
  'createRoom for a group': [
    () => service.createRoom(T, { roomType: 'group', name: 'N', memberUserIds: [7] }),
    'POST /rooms',
    { room_type: 'group', name: 'N', member_user_ids: [7] },
  ],
  'startChat without a photo': [
    () => service.startChat(T, [1], ' ', false, { photo_signed_id: 'extra' }),
    'POST /start_chat',
    { selected_user_ids: [1], photo_signed_id: 'extra' },
  ],
  'createChannel for a group of people': [
    () => service.createChannel(T, { name: 'ops', memberUserIds: [1], recipientGroupId: 3 }),
    'POST /rooms',
    { room_type: 'channel', name: 'ops', recipient_group_id: 3 },
  ],
  'muteRoom without an end time': [() => service.muteRoom(T, 7, 0), 'POST /rooms/7/mute'],
  'listDeletedRooms from the start': [() => service.listDeletedRooms(T, { page: 1 }), 'GET /deleted_rooms'],
  'setRoomGroup to none': [() => service.setRoomGroup(T, 7, null), 'DELETE /rooms/7/group'],
  'setOwnStatus with only do-not-disturb': [
    () => service.setOwnStatus(T, { dndFor: '1h', dndUntil: 99 }),
    'PUT /status',
    { dnd_for: '1h' },
  ],
  'setOwnStatus with a named duration': [
    () => service.setOwnStatus(T, { emoji: null, clearAfter: '1h', expiresAt: 99 }),
    'PUT /status',
    { emoji: '', text: '', clear_after: '1h' },
  ],
  'readMemberList of a room': [
    () => service.readMemberList(T, { fromRoomId: 3, content: 'Ann' }),
    'POST /member_imports',
    { from_room_id: 3 },
  ],
  'setMessageReminder at a time': [
    () => service.setMessageReminder(T, 7, 9, { at: '2030-01-01T08:00:00Z' }),
    'POST /rooms/7/messages/9/reminder',
    { at: '2030-01-01T08:00:00Z' },
  ],
  'sendMessage with files': [
    () => service.sendMessage(T, 7, { mediaIds: [3], clientUuid: 'u', parentMessageId: null }),
    'POST /rooms/7/messages',
    { body: '', media_ids: [3], client_uuid: 'u' },
  ],
  'sendMessage in a thread, with a read receipt that is never escalated': [
    () =>
      service.sendMessage(T, 7, {
        body: 'Hi',
        ackType: 'R',
        inThread: true,
        escalateToUserId: 2,
        escalateAfterMinutes: 5,
      }),
    'POST /rooms/7/messages',
    { body: 'Hi', ack_type: 'read_receipt', in_thread: true, also_send_to_channel: false },
  ],
  'sendMessage that is important': [
    () => service.sendMessage(T, 7, { body: 'Hi', ackType: 'T', escalateToUserId: '2', escalateAfterMinutes: '5' }),
    'POST /rooms/7/messages',
    { body: 'Hi', ack_type: 'important', escalate_to_user_id: 2, escalate_after_minutes: 5 },
  ],
  'createScheduledMessage outside a thread': [
    () => service.createScheduledMessage(T, 7, { body: 'Hi', sendAt: 'soon', parentMessageId: '' }),
    'POST /rooms/7/scheduled_messages',
    { body: 'Hi', send_at: 'soon' },
  ],
  'sendVoiceNote outside a thread': [
    () => service.sendVoiceNote(T, 7, { audio: file, durationMs: Number.POSITIVE_INFINITY, alsoSendToChannel: true }),
    'POST /rooms/7/voice_notes',
    { audio: 'clip.webm' },
  ],
};

// Object.entries turns each table entry into a pair of name and row. The name fills the %s of the
// title, and the row is taken apart in the parameters of the callback. Both tables are spread into
// one object, so a variant with exactly the name of a function would replace the row of that
// function instead of adding a test; the longer descriptions used as variant names prevent this.
// The variants are typed with plain string keys, so the type checker does not ask for any
// particular one of them.
it.each(Object.entries({ ...requests, ...variants }))(
  'the function %s sends the expected method, path and body',
  async (_name, [call, line, body]) => {
    // Has to run before the call, because the request is recorded in the array returned here while
    // the call is running. The array is read only after the call has settled. Each row asks for
    // its own recorder, and the comparison looks at index 0, so it relies on the array being empty
    // when the row starts: a request left over from an earlier row would be compared in place of
    // the new one. Sharing one recorder between rows would therefore need a different index.
    const sent = fakeServer();
    // Waits until the promise has settled, so the request has been recorded by the time it is
    // compared. The result is thrown away: these rows check what is sent, not how an answer is
    // converted or returned. A rejection ends the test here, before the comparison, so a row whose
    // function may reject on the answer of the fake server has to catch that itself. The
    // readOneMessage row does so with catch(() => null), which leaves its method and path to be
    // checked as usual.
    await call();
    // The expected line starts with the method, so the pattern is anchored there and words later
    // in the path have no effect. 'DELETE /rooms/7?for_all=true' gives false, while 'POST
    // /rooms/7/pin', 'PUT /settings' and 'PATCH /rooms/7/mark_read' give true. For GET and DELETE
    // the comparison then demands that no body was recorded, and a third element in such a row
    // would be ignored. A function that starts to send a body with DELETE therefore needs a change
    // here as well as in its row.
    const hasBody = !/^(GET|DELETE)/.test(line);
    // A row without a body, such as 'POST /rooms/7/pin', expects {}, so an empty object has to be
    // recorded for it. toEqual treats a property that is undefined like one that is absent, so
    // rows need not list optional fields that were left out. A field with a value that the row
    // does not name still fails: createChannel with recipientGroupId 3 must not send
    // member_user_ids. Only the first request is compared, so a function that sends a second one
    // passes on the strength of the first.
    expect(sent[0]).toEqual({ line, token: 'Bearer token', body: hasBody ? (body ?? {}) : undefined });
  },
);
