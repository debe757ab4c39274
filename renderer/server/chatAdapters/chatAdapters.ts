import { toAckReport } from './ackReport';
import { toChannelRow, toDeletedRoomRow, toSimilarChannel } from './channelRows';
import { toServerRefusal } from './failures';
import { toMentionRow, toPinnedItem, toReminderRow, toSavedRow } from './listRows';
import { mergeReactions, toReaction } from './reactions';
import { isChannelChat, roomDisplayName, roomFieldsOf } from './roomKinds';
import { toOwnStatus, toPersonStatus } from './statuses';
import { toParentThreadLine, toThreadCard, toThreadMessage, toThreadReplyPreview, toThreadSummary } from './threads';
import { toChat } from './toChat';
import { toLinkPreview } from './toLinkPreview';
import { partnerPresenceFields, toMember } from './toMember';
import { toMessage } from './toMessage';

export { normalizeChannelLook } from './channelLook';
export { describeFailure } from './failures';
export { toUnreadRow } from './listRows';
export { toIdNameList, toOnShiftList, toOptionList } from './onShift';
export { AD_HOC_SUB_TYPE, canPostInChat, convSubTypeOf } from './roomKinds';
export { safeRelativePath } from './safeAddresses';
export { applyThreadReply } from './threads';
export { toCard, toCardField, toPersonRef } from './toCard';

/**
 * Functions that convert the server's payloads to the records of this app. None of them throws an error or changes its
 * input. A missing or invalid field gets a default value. An unusable payload gives null or an empty result.
 */
export const chatAdapters = {
  toChat,
  roomDisplayName,
  toMessage,
  toLinkPreview,
  toPinnedItem,
  toSavedRow,
  toReminderRow,
  toOwnStatus,
  toPersonStatus,
  toMember,
  partnerPresenceFields,
  toReaction,
  mergeReactions,
  toAckReport,
  toChannelRow,
  toSimilarChannel,
  toDeletedRoomRow,
  toServerRefusal,
  roomFieldsOf,
  isChannelChat,
  toThreadSummary,
  toParentThreadLine,
  toThreadMessage,
  toThreadReplyPreview,
  toThreadCard,
  toMentionRow,
};
