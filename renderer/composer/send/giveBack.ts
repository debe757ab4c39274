import { markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import type { AppThunk } from '../../foundation/store/store';
import type { AttachmentItem } from '../../server/chatAdapters/records';
import { returnToReplyBox } from '../../threads/replyDrafts';
import { makeAttachmentPreview } from '../attachments/makeAttachmentPreview';
import { putBackDraft } from './putBackDraft';
import type { SendArguments } from './SendArguments';
import { placeKeyOf, threadDraftKeyOf } from './sendPlace';
import { rememberTakenBack } from './takenBack';

interface Unsent {
  /** The id that the message had; sent again unchanged, it keeps it. */
  clientUuid: string;
  items?: readonly AttachmentItem[];
  /** What the server said against it. */
  reason?: string | null;
}

const putBack =
  (args: SendArguments, { items = [], reason }: Partial<Unsent>): AppThunk =>
  (dispatch) => {
    const { chatId, message = '', reply, alsoSendToChannel } = args;
    const draftKey = threadDraftKeyOf(placeKeyOf(args));
    if (draftKey) dispatch(returnToReplyBox({ draftKey, text: message, items, alsoSendToChannel, reason }));
    else if (chatId) dispatch(putBackDraft({ chatId, html: markupToEditorHtml(message), items, reply }));
  };

/** Gives a person back what was not sent: into the box where they wrote it, before what stands there since. */
export const giveBack =
  (args: SendArguments, { clientUuid, ...rest }: Unsent): AppThunk =>
  (dispatch) => {
    rememberTakenBack(clientUuid, args);
    dispatch(putBack(args, rest));
  };

/** The same for files without which their message has gone out. */
export const giveBackFiles =
  ({ chatId, teamId, threadRootId }: SendArguments, files: readonly File[]): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const items = await Promise.all(files.map(makeAttachmentPreview));
    dispatch(putBack({ chatId, teamId, threadRootId }, { items }));
  };
