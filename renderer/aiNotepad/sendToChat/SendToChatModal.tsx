/*
 * Sends selected parts of a note to a chat, with a live preview of the message. The form reads the
 * note, its artifacts and its action items from the store, turns them into a preview, and derives
 * from that which sections can be sent. The chat comes from the suggestion or from the user's
 * choice in `RoomChoice`. Sending dispatches `sendMeetingToChat`, and the dialog closes if that
 * succeeds. The sending flag lives in the outer component, because both the form and the dialog's
 * own ways of closing depend on it.
 */
import { Button, Checkbox } from '@mantine/core';
import { Send } from 'lucide-react';
import { useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { Icon } from '../../foundation/controls/Icon';
import { ReturnFocus } from '../../foundation/controls/ReturnFocus';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import { type ChatSection, chatSections, type SuggestedChat } from '../records/sharingRecords';
import { selectMeetingActionItems, selectMeetingArtifacts } from '../selectors/contentSelectors';
import { selectMeetingById } from '../selectors/meetingSelectors';
import { sendMeetingToChat } from '../sharing/sendMeetingToChat';
import { audienceText, openAccessText } from './audienceTexts';
import { ChatPreviewCard } from './ChatPreviewCard';
import { chatPreview, filledSections } from './chatPreview';
import { RoomChoice } from './RoomChoice';
import styles from './SendToChat.module.css';
import { suggestedRoom } from './sendRooms';
import { useOutdatedSections } from './useOutdatedSections';
import { useSendRooms } from './useSendRooms';

interface SendToChatModalProps {
  meetingId: Id;
  isOpen: boolean;
  /** Chat of the meeting's attendees. It is selected when the dialog opens. */
  suggested?: SuggestedChat | null;
  /**
   * Called with the chat's ID after a successful send, just before `onClose`.
   */
  onSent?: (roomId: number) => void;
  onClose: () => void;
}

interface SectionTicksProps {
  filled: readonly ChatSection[];
  /**
   * The sections that will be sent, with defaults already applied, not just those the user has
   * ticked.
   */
  ticked: readonly ChatSection[];
  isLocked: boolean;
  onToggle: (section: ChatSection) => void;
}

/**
 * Lists all sections in their fixed order. An empty one stays visible but disabled with a remark,
 * so the user sees why it isn't in the message.
 */
function SectionTicks({ filled, ticked, isLocked, onToggle }: SectionTicksProps) {
  return (
    <fieldset className={styles.sections}>
      <legend>{translator.__('ai_notepad_send_to_chat_include')}</legend>
      {chatSections.map((section) => {
        const isEmpty = !filled.includes(section);
        return (
          <Checkbox
            key={section}
            size="xs"
            checked={ticked.includes(section)}
            disabled={isEmpty || isLocked}
            label={
              <>
                {translator.__(`ai_notepad_send_to_chat_${section}`)}
                {isEmpty && <small> {translator.__('ai_notepad_send_to_chat_section_empty')}</small>}
              </>
            }
            onChange={() => onToggle(section)}
          />
        );
      })}
    </fieldset>
  );
}

/**
 * `isOpen` is left out because the dialog handles it. The sending flag comes in from the outside
 * instead of being state of the form.
 */
interface SendFormProps extends Omit<SendToChatModalProps, 'isOpen'> {
  isSending: boolean;
  setSending: (isSending: boolean) => void;
}

function SendForm({ meetingId, suggested, onSent, onClose, isSending, setSending }: SendFormProps) {
  const dispatch: AppDispatch = useDispatch();
  // Can be null if the note isn't in the store. The preview then falls back to empty texts.
  const note = useSelector((state: RootState) => selectMeetingById(state, meetingId));
  const artifacts = useSelector((state: RootState) => selectMeetingArtifacts(state, meetingId));
  const actionItems = useSelector((state: RootState) => selectMeetingActionItems(state, meetingId));
  const { status, rooms, retry } = useSendRooms();
  // The suggestion is read on the first render only, so a later change of `suggested` doesn't
  // replace the user's choice. `Number` is needed because room IDs are compared with `===` below.
  const [chosenId, setChosenId] = useState(suggested ? Number(suggested.room_id) : null);
  // Contains only the checkboxes that the user has changed, because some sections are loaded later. All others are
  // selected by default, except those of outdated sections.
  const [ticks, setTicks] = useState<Partial<Record<ChatSection, boolean>>>({});
  const outdated = useOutdatedSections(meetingId);

  const preview = chatPreview(note, artifacts, actionItems);
  const filled = filledSections(preview);
  // Empty sections are removed first, then the user's tick wins over the default. If summary and
  // action items are filled and the summary is outdated, just the action items are selected.
  // Toggling the summary stores true, the opposite of its current state, and both are sent.
  const sections = filled.filter((section) => ticks[section] ?? !outdated.includes(section));
  // Stops being true once the user picks another chat, and becomes true again if they return to
  // the suggested one.
  const isSuggested = suggested && Number(suggested.room_id) === chosenId;
  // The suggested chat is resolved from the suggestion together with the list. Any other chat must
  // be found in the list, otherwise this is null and the send button stays disabled.
  const chosen = isSuggested
    ? suggestedRoom(suggested, rooms)
    : (rooms.find(({ roomId }) => roomId === chosenId) ?? null);

  async function send(): Promise<void> {
    // Holds the same conditions as the send button. It also narrows `chosen`, so that its ID can
    // be read below.
    if (!chosen || !sections.length || isSending) return;
    // Set before the request starts. It locks the chat choice and the checkboxes and keeps the
    // dialog open until the result is known.
    setSending(true);
    const isSent = await dispatch(sendMeetingToChat(meetingId, chosen.roomId, sections));
    setSending(false);
    // After a failed send the form stays open with the same chat and sections, so the user can try
    // again.
    if (!isSent) return;
    onSent?.(chosen.roomId);
    onClose();
  }

  return (
    <>
      <ReturnFocus />
      <p className={styles.intro}>{translator.__('ai_notepad_send_to_chat_hint')}</p>
      <div className={styles.columns}>
        <RoomChoice
          status={status}
          rooms={rooms}
          chosen={chosen}
          isLocked={isSending}
          onChoose={({ roomId }) => setChosenId(roomId)}
          onRetry={retry}
        />
        <div className={styles.message}>
          <SectionTicks
            filled={filled}
            ticked={sections}
            isLocked={isSending}
            onToggle={(section) => setTicks({ ...ticks, [section]: !sections.includes(section) })}
          />
          <h3>{translator.__('ai_notepad_send_to_chat_preview')}</h3>
          <ChatPreviewCard preview={preview} sections={sections} />
          <p className={styles.audience}>
            {chosen && <span>{audienceText(chosen)} </span>}
            {openAccessText(chosen)}
          </p>
        </div>
      </div>
      <div className={dialog.buttons}>
        <Button variant="default" disabled={isSending} onClick={onClose}>
          {translator.__('ai_notepad_cancel')}
        </Button>
        <Button
          loading={isSending}
          disabled={!chosen || !sections.length}
          leftSection={<Icon icon={Send} size={16} />}
          data-testid="send-to-chat-send"
          onClick={() => void send()}
        >
          {chosen
            ? fillTemplate('ai_notepad_send_to_chat_send_to', { chat: chosen.name })
            : translator.__('ai_notepad_send_to_chat_send')}
        </Button>
      </div>
    </>
  );
}

/**
 * The close button is disabled and `onClose` is ignored while sending. The form gets the plain
 * `onClose` without this check, because `send` calls it itself once the request is done, and its
 * cancel button is disabled on its own.
 */
export function SendToChatModal({ isOpen, onClose, ...form }: SendToChatModalProps) {
  const [isSending, setSending] = useState(false);
  return (
    <Dialog
      opened={isOpen}
      size="xl"
      title={translator.__('ai_notepad_send_to_chat_title')}
      closeButtonProps={{ disabled: isSending }}
      onClose={() => !isSending && onClose()}
    >
      <SendForm {...form} onClose={onClose} isSending={isSending} setSending={setSending} />
    </Dialog>
  );
}
