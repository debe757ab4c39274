import { editorHtmlToMarkup } from '../foundation/messageText/editorHtml';
import { showToast } from '../foundation/utils/showToast';
import { isDraftTooLong } from './draftLength';
import type { ExtractText } from './input/RichTextInput';
import type { SendBarProps } from './mapSendBarState';
import { isUserConfirming } from './send/sendWritten';
import { refusesFiles, sendFromComposer } from './sendFromComposer';
import { parseSlashCommand } from './slash/parseSlashCommand';

/** The parts of the composer that are needed to send its draft. */
interface DraftComposer {
  readonly props: SendBarProps;
  readonly draft: { readonly html: string };
  emptyInput(): void;
  warnDraftTooLong(): void;
}

/** Runs the text if it is a slash command, or explains an incomplete command. Returns false for any other text. */
function ranCommand(composer: DraftComposer, text: string): boolean {
  const parsed = parseSlashCommand(text);
  if (!parsed) return false;
  if (parsed.ok) {
    composer.emptyInput();
    composer.props.clearMessageBody(composer.props.chat?.id);
    void composer.props.runSlashCommand(parsed.command);
  } else showToast(parsed.usageKey, 'warning');
  return true;
}

interface Submission {
  awaitedMention?: string;
  /** Props of the chat in which the user pressed Enter, if another chat is open now. */
  props?: SendBarProps;
}

/**
 * Called on Enter. Sends the draft or runs its command. If the message or command is refused, the draft stays
 * unchanged.
 */
export function submitDraft(
  composer: DraftComposer,
  extract: ExtractText,
  { awaitedMention, props = composer.props }: Submission,
): void {
  const { chat, chatMediaProgress } = props;
  const { html } = composer.draft;
  if (!chat || chatMediaProgress.isUploading || isUserConfirming(chat.id)) return;
  if (isDraftTooLong(html)) {
    composer.warnDraftTooLong();
    return;
  }
  const { body, text } = editorHtmlToMarkup(html);
  const hasFiles = chat.multimediaMessageBody.length > 0;
  const isLeft = props !== composer.props;
  // A slash command applies to the open chat, so it isn't run if the user has opened another chat in the meantime.
  const isCommand = !hasFiles && (isLeft ? Boolean(parseSlashCommand(text)) : ranCommand(composer, text));
  if (isCommand || (!body && !hasFiles) || refusesFiles({ props })) return;
  let message = '';
  if (body) {
    extract((written) => {
      message = written;
    });
  }
  composer.emptyInput();
  sendFromComposer({ props }, message, { awaitedMention, isLeft });
}
