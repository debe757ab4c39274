import { editorHtmlToMarkup } from '../foundation/messageText/editorHtml';
import { showToast } from '../foundation/utils/showToast';
import { isDraftTooLong } from './draftLength';
import type { ExtractText } from './input/RichTextInput';
import type { SendBar } from './SendBar';
import { isAwaitingConfirmation } from './send/sendWritten';
import { refusesFiles, sendFromComposer } from './sendFromComposer';
import { parseSlashCommand } from './slash/parseSlashCommand';

/** Runs the text if it is a slash command, or explains an incomplete command. Returns false for any other text. */
function ranCommand(bar: SendBar, text: string): boolean {
  const parsed = parseSlashCommand(text);
  if (!parsed) return false;
  if (parsed.ok) {
    bar.emptyInput();
    bar.props.clearMessageBody(bar.props.chat?.id);
    void bar.props.runSlashCommand(parsed.command);
  } else showToast(parsed.usageKey, 'warning');
  return true;
}

interface Submission {
  awaitedMention?: string;
  /** Props of the chat in which the user pressed Enter, if another chat is open now. */
  props?: SendBar['props'];
}

/**
 * Called on Enter. Sends the draft or runs its command. If the message or command is refused, the draft stays
 * unchanged.
 */
export function submitDraft(
  bar: SendBar,
  extract: ExtractText,
  { awaitedMention, props = bar.props }: Submission,
): void {
  const { chat, chatMediaProgress } = props;
  const { html } = bar.draft;
  if (!chat || chatMediaProgress.isUploading || isAwaitingConfirmation(chat.id)) return;
  if (isDraftTooLong(html)) {
    bar.warnDraftTooLong();
    return;
  }
  const { body, text } = editorHtmlToMarkup(html);
  const hasFiles = chat.multimediaMessageBody.length > 0;
  const isLeft = props !== bar.props;
  // A slash command applies to the open chat, so it isn't run if the user has opened another chat in the meantime.
  const isCommand = !hasFiles && (isLeft ? Boolean(parseSlashCommand(text)) : ranCommand(bar, text));
  if (isCommand || (!body && !hasFiles) || refusesFiles({ props })) return;
  let message = '';
  if (body) {
    extract((written) => {
      message = written;
    });
  }
  bar.emptyInput();
  sendFromComposer({ props }, message, { awaitedMention, isLeft });
}
