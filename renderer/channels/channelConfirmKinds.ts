/**
 * Gives each change that needs a confirmation the translation keys for its dialog. Deleting and
 * making public are also marked as dangerous. The `Record` type requires an entry here for each
 * kind in the union.
 */
export type ChannelChange = 'make_private' | 'make_public' | 'archive' | 'leave' | 'delete';

interface Words {
  /** Translation key of the dialog's title and of its button. */
  title: string;
  body: string;
  danger?: boolean;
}

export const channelConfirmKinds: Readonly<Record<ChannelChange, Words>> = {
  archive: { title: 'chat_archive_channel', body: 'chat_archive_channel_confirm' },
  leave: { title: 'chat_leave_channel', body: 'chat_leave_channel_confirm' },
  delete: { title: 'chat_delete_for_everyone', body: 'chat_delete_channel_confirm', danger: true },
  make_private: { title: 'chat_make_private', body: 'chat_make_private_confirm' },
  make_public: { title: 'chat_make_public', body: 'chat_make_public_confirm', danger: true },
};
