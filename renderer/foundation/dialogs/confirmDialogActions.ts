/*
 * Builds the Redux actions that open a confirmation question. Each creator sets `kind` itself and
 * fills gaps in the caller's arguments, then hands the request to `openConfirmDialog`, whose
 * reducer puts it in place of the current question. Calling a creator changes nothing until its
 * result is dispatched.
 */
import { type ConfirmRequest, openConfirmDialog } from './confirmDialogSlice';

type Id = string | number;
/**
 * The fields of one kind of request without `kind`, so that callers can't override the kind when
 * `extra` is spread after it.
 */
type Extra<Kind extends ConfirmRequest['kind']> = Omit<Extract<ConfirmRequest, { kind: Kind }>, 'kind'>;

export const confirmDialogActions = {
  initLeaveGroupModal: (chatId: string, teamId: Id, teamName = '') =>
    openConfirmDialog({ kind: 'leaveGroup', chatId, teamId, teamName }),
  initTeamDeleteConfirmationModal: (chatId: string, teamId: Id, teamName = '') =>
    openConfirmDialog({ kind: 'deleteGroup', chatId, teamId, teamName }),
  // `memberName` has a default but comes before a required parameter, so callers must pass
  // `undefined` explicitly to get it. An empty email address becomes null.
  initRemoveTeamMemberWarningModal: (
    memberName = '',
    memberId: Id,
    groupName = '',
    memberEmailId: string | null = null,
  ) =>
    openConfirmDialog({ kind: 'removeMember', memberId, memberName, groupName, memberEmailId: memberEmailId || null }),
  openImportantMessageWarning: (extra: Extra<'importantMessage'> = {}) =>
    openConfirmDialog({ kind: 'importantMessage', ...extra }),
  openReadReceiptWarning: (extra: Extra<'readReceipt'> = {}) => openConfirmDialog({ kind: 'readReceipt', ...extra }),
  openGroupExistsDialog: (extra: Extra<'groupExists'>) => openConfirmDialog({ kind: 'groupExists', ...extra }),
  openDeleteProfilePhotoDialog: () => openConfirmDialog({ kind: 'deleteProfilePhoto' }),
  openMarkAllAsReadDialog: () => openConfirmDialog({ kind: 'markAllAsRead' }),
  openMarkChatAsReadDialog: () => openConfirmDialog({ kind: 'markChatAsRead' }),
  openClearCacheDialog: (losses = '') => openConfirmDialog({ kind: 'clearCache', losses }),
  openDeleteMessagesDialog: (messageIds: string[]) => openConfirmDialog({ kind: 'deleteMessages', messageIds }),
};
