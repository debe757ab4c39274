import { isDesktopBuild } from '../../foundation/identity/appIdentity';
import { isCallKindMessage, messagePatternsOf } from '../../foundation/messageText/messageClassifier';
import { hasLetters } from '../../foundation/messageText/textChecks';
import { canPostInChat, isChannelChat } from '../../server/chatAdapters/roomKinds';
import { hasCelebration } from '../celebrations/hasCelebration';
import { celebrationEffectsOn } from '../celebrations/replayCelebration';
import type { MessageActionContext } from '../row/messageActionContext';
import { hasAttachment, hasTranslation, isBodyHidden, isRealMessage } from '../row/messageRowValues';
import type { MenuFlags } from './buildMessageMenu';
import { canEditMessage, isEditableText } from './canEditMessage';
import { isBackupChoosable } from './isBackupChoosable';
import { canCopyMessage, canDeleteMessage, canSummarizeFromMessage } from './messageRules';
import { hasNoteContent } from './notepadSource';

const isOwnMessage = ({ msg, userId }: Pick<MessageActionContext, 'msg' | 'userId'>): boolean =>
  String(msg.userId) === String(userId);

/** True for a direct chat if the company allows messages only in groups. */
export const isChatDisabledForMessaging = ({ chat, conf }: Pick<MessageActionContext, 'chat' | 'conf'>): boolean =>
  !chat.isGroupChat && conf.AllowPrivateChats === false;

const isCall = ({ msg, domain }: MessageActionContext): boolean => isCallKindMessage(msg, messagePatternsOf(domain));

/** False when the company has turned off reactions. */
export const areReactionsOn = ({ EnableChatReaction, EnableReaction }: MessageActionContext['conf']): boolean =>
  Boolean(EnableChatReaction && EnableReaction);

export function canHaveReactions(scene: MessageActionContext): boolean {
  const { msg, conf } = scene;
  const isSent = Boolean(msg.serverId) && !msg.isSendFailed;
  return areReactionsOn(conf) && isSent && (Boolean(msg.message) || hasAttachment(msg)) && !isCall(scene);
}

export function canReplyInThread({ msg, chat, conf, person }: MessageActionContext): boolean {
  const canPost = !isChatDisabledForMessaging({ chat, conf }) && !person.isRestricted;
  const isOffered = canPost && isChannelChat(chat) && chat.canReplyInThread === true;
  return isOffered && isRealMessage(msg) && !msg.repliedMsg?.isDeleted;
}

function canReplyWithClip(scene: MessageActionContext): boolean {
  const { msg, chat, person, clipReplyAllowed } = scene;
  const canPost = canPostInChat(chat) && !chat.archived && !isChatDisabledForMessaging(scene) && !person.isRestricted;
  return clipReplyAllowed && canPost && isRealMessage(msg);
}

function canResend(scene: MessageActionContext): boolean {
  const { msg, person } = scene;
  const isPlainText = Boolean(msg.message) && !hasAttachment(msg) && !msg.forwardedFrom && !msg.poll;
  const isAllowed = !isChatDisabledForMessaging(scene) && !person.isRestricted;
  // To be sent again, a failed message returns to the composer with its files, but a sent one only with its text. So a
  // sent one must be plain text.
  if (msg.isSendFailed) return isOwnMessage(scene) && isAllowed;
  return isOwnMessage(scene) && isAllowed && isPlainText && isEditableText(msg) && !isCall(scene);
}

function fileFlags({ msg, person, downloads, driveAllowed }: MessageActionContext): MenuFlags {
  const hasFile = hasAttachment(msg);
  const canDownload = hasFile && !person.isRestricted;
  const isDownloading = canDownload && Object.keys(downloads).length > 0;
  const isSeveral = msg.attachments.length > 1;
  return {
    isDownloading,
    // A browser tab can download only one file for each click, so it doesn't offer to download several files.
    canDownload: canDownload && !isDownloading && (isDesktopBuild || !isSeveral),
    downloadAll: isSeveral,
    canSaveToDrive: driveAllowed && canDownload,
    canOpenFileLocation: canDownload && isDesktopBuild,
    canOpenInWeb: hasFile && Boolean(msg.attachment.mlink),
  };
}

/**
 * Returns the actions that a message's menu offers to the user. Features that work with messages add their flags here.
 */
export function messageMenuFlags(scene: MessageActionContext): MenuFlags {
  const { msg, chat, conf, person } = scene;
  const isOwn = isOwnMessage(scene);
  const isReal = isRealMessage(msg);
  const bodyHidden = isBodyHidden(msg, isOwn);
  const isReadable = isReal && !bodyHidden;
  // While a message is being sent, it can only be copied, because sending it again could post it twice. If sending has
  // failed, it can also be deleted or sent again.
  if (!msg.serverId) {
    const isFailed = isOwn && msg.isSendFailed;
    const canCopy = canCopyMessage(msg, { bodyHidden });
    return { canCopyMessage: canCopy, canResend: isFailed && canResend(scene), canDelete: isFailed };
  }
  return {
    canReplyInThread: canReplyInThread(scene),
    canReply: !isChatDisabledForMessaging(scene) && !person.isRestricted && !isChannelChat(chat),
    canReplyWithClip: canReplyWithClip(scene),
    canAddReaction: canHaveReactions(scene) && canPostInChat(chat),
    canSave: isReal,
    saved: msg.saved,
    canRemind: isReal,
    canPin: isReal && chat.canPin,
    pinned: msg.pinned,
    canForward: isReadable && !person.isRestricted && !msg.poll,
    canCopyMessage: canCopyMessage(msg, { bodyHidden }),
    canCopyLink: isReal,
    canMarkUnread: isReal && !isOwn,
    canTranslate:
      isReadable && conf.MessageTranslationEnabled !== false && hasLetters(msg.message) && !hasTranslation(msg),
    canReplayAnimation: isReadable && celebrationEffectsOn() && hasCelebration(msg.message),
    ...fileFlags(scene),
    canResend: canResend(scene),
    canCreateTask: scene.canCreateTasks && isReadable && Boolean(msg.teamId) && hasNoteContent(msg),
    canSaveToNotepad: scene.hasNotepad && isReadable && hasNoteContent(msg),
    canSummarizeThread: isReal && canSummarizeFromMessage(scene),
    canAskAiAboutMessage: scene.askAiBesideChat && isReadable && Boolean(chat.teamId),
    canEdit: canEditMessage(msg, {
      allowEditChatMessages: conf.AllowEditChatMessages,
      currentUser: { ...person, id: Number(scene.userId) },
      regExps: messagePatternsOf(scene.domain),
    }),
    canRemoveLinkPreview: isReal && isOwn && Boolean(msg.linkPreview),
    canChooseBackup: isReal && isOwn && isBackupChoosable(msg),
    canDelete: canDeleteMessage(msg, chat, isOwn),
  };
}
