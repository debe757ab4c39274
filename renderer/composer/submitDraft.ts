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

/** What Enter does with the draft. Whatever is refused leaves it as it was. */
export function submitDraft(bar: SendBar, extract: ExtractText): void {
  const { chat, chatMediaProgress } = bar.props;
  const { html } = bar.draft;
  if (!chat || chatMediaProgress.isUploading || isAskingAbout(chat.id)) return;
  if (isDraftTooLong(html)) {
    bar.warnDraftTooLong();
    return;
  }
  const { body, text } = editorHtmlToMarkup(html);
  const hasFiles = chat.multimediaMessageBody.length > 0;
  if ((!hasFiles && ranCommand(bar, text)) || (!body && !hasFiles) || refusesFiles(bar)) return;
  let message = '';
  if (body) {
    extract((written) => {
      message = written;
    });
  }
  bar.emptyInput();
  sendFromComposer(bar, message);
}
