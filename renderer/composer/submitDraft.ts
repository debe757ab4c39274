import { editorHtmlToMarkup } from '../foundation/messageText/editorHtml';
import { showToast } from '../foundation/utils/showToast';
import { isDraftTooLong } from './draftLength';
import type { ExtractText } from './input/RichTextInput';
import type { SendBar } from './SendBar';
import { isAskingAbout } from './send/sendWritten';
import { refusesFiles, sendFromComposer } from './sendFromComposer';
import { parseSlashCommand } from './slash/parseSlashCommand';

/** Whether the draft was a command. A message with files never is. */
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
  /** Those with which the chat was shown, when it has been left since. */
  props?: SendBar['props'];
}

/** What Enter does with the draft. Whatever is refused leaves it as it was. */
export function submitDraft(
  bar: SendBar,
  extract: ExtractText,
  { awaitedMention, props = bar.props }: Submission,
): void {
  const { chat, chatMediaProgress } = props;
  const { html } = bar.draft;
  if (!chat || chatMediaProgress.isUploading || isAskingAbout(chat.id)) return;
  if (isDraftTooLong(html)) {
    bar.warnDraftTooLong();
    return;
  }
  const { body, text } = editorHtmlToMarkup(html);
  const hasFiles = chat.multimediaMessageBody.length > 0;
  const isLeft = props !== bar.props;
  // A command is about the chat that is open.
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
