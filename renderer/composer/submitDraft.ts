import { editorHtmlToMarkup, markupToEditorHtml } from '../foundation/messageText/editorHtml';
import { hasBroadcastMention } from '../foundation/messageText/mentionMarkup';
import { showToast } from '../foundation/utils/showToast';
import { isDraftTooLong } from './draftLength';
import type { ExtractText } from './input/RichTextInput';
import type { SendBar } from './SendBar';
import { refusesFiles, sendFromComposer } from './sendFromComposer';
import { parseSlashCommand } from './slash/parseSlashCommand';

/** What the person has been asked already about this message. */
interface Asked {
  format?: boolean;
  broadcast?: boolean;
}

/** Both dialogs store the person's "don't show again" here. */
const isWarningOff = (key: string) => localStorage.getItem(key) === 'true';

/** Whether the draft was a command. A message with files never is. */
function ranCommand(bar: SendBar, text: string): boolean {
  const parsed = parseSlashCommand(text);
  if (!parsed) return false;
  if (parsed.ok) {
    bar.clearDraft();
    void bar.props.runSlashCommand(parsed.command);
  } else showToast(parsed.usageKey, 'warning');
  return true;
}

/** Offers to have a long text formatted. True when there is an offer: the answer goes on with the message. */
function offersFormat(bar: SendBar, extract: ExtractText, body: string): boolean {
  const offer = bar.props.offerFormatBeforeSend({ body });
  if (!offer) return false;
  const stillHere = bar.whileHere();
  bar.isAsking = true;
  void offer.then((decision) => {
    bar.isAsking = false;
    if (!stillHere()) return;
    if (!decision.send) {
      bar.focusInput();
      return;
    }
    if (decision.formatted !== null) bar.replaceDraft(markupToEditorHtml(decision.formatted));
    submitDraft(bar, extract, { format: true });
  });
  return true;
}

function confirmBroadcast(bar: SendBar, extract: ExtractText, body: string, roomId: number): void {
  const stillHere = bar.whileHere();
  bar.isAsking = true;
  void bar.props.confirmBroadcastIfNeeded({ roomId, body }).then((isConfirmed) => {
    bar.isAsking = false;
    if (!stillHere()) return;
    // Past the offer too: what is offered again would be confirmed again, and never sent.
    if (isConfirmed) submitDraft(bar, extract, { format: true, broadcast: true });
    else bar.focusInput();
  });
}

/** Sends, or first warns of what the switch means to those who get the message. */
function sendWithSwitch(bar: SendBar, kind: 'important' | 'readReceipt', send: () => void): void {
  const { openImportantMessageWarning, openReadReceiptWarning, toggleIsImpMsg, toggleIsReadReceipt } = bar.props;
  const isImportant = kind === 'important';
  const switchOff = () => (isImportant ? toggleIsImpMsg(false) : toggleIsReadReceipt(false));
  const sendOnce = () => {
    send();
    switchOff();
  };
  if (isWarningOff(isImportant ? 'important_message_modal' : 'read_receipt_modal')) {
    sendOnce();
    return;
  }
  const stillHere = bar.whileHere();
  const warn = isImportant ? openImportantMessageWarning : openReadReceiptWarning;
  warn({ onSend: () => stillHere() && sendOnce(), onCancel: switchOff });
}

/** What Enter does with the draft. Whatever is refused leaves it as it was. */
export function submitDraft(bar: SendBar, extract: ExtractText, asked: Asked = {}): void {
  const { chat, chatMediaProgress, isImportantMsg, isReadReceipt } = bar.props;
  const { html } = bar.draft;
  if (!chat || chatMediaProgress.isUploading || bar.isAsking) return;
  if (isDraftTooLong(html)) {
    bar.warnDraftTooLong();
    return;
  }
  const { body, text } = editorHtmlToMarkup(html);
  const hasFiles = chat.multimediaMessageBody.length > 0;
  if (!hasFiles && ranCommand(bar, text)) return;
  if (!asked.format && offersFormat(bar, extract, body)) return;
  if (!asked.broadcast && chat.teamId && hasBroadcastMention(body)) {
    confirmBroadcast(bar, extract, body, chat.teamId);
    return;
  }
  if (!body && !hasFiles) return;

  const takeText = () => {
    let message = '';
    if (body) {
      extract((written) => {
        message = written;
      });
    }
    return message;
  };
  const send = () => {
    if (!hasFiles) sendFromComposer(bar, { message: takeText() });
    else if (!refusesFiles(bar)) sendFromComposer(bar, { message: takeText(), withFiles: true });
  };
  // An important message has no files.
  if (isImportantMsg && body) sendWithSwitch(bar, 'important', () => sendFromComposer(bar, { message: takeText() }));
  else if (isReadReceipt) sendWithSwitch(bar, 'readReceipt', send);
  else send();
}
