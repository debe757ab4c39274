/*
 * Turns a confirmation request or a notice into the texts, icon and button settings that a dialog
 * shows. `confirmDialogContent` switches on `kind` and either returns the content directly or
 * passes the request to a helper for that kind. The result is computed from the request and the
 * translator alone; callbacks such as `onSend` stay in the request and aren't copied into the
 * content. Names pass through `desanitize` before they are inserted into a sentence as text.
 */
import { Fragment, type ReactNode } from 'react';
import { HighlightedQueryText } from '../controls/HighlightedQueryText';
import { PhraseList } from '../controls/PhraseList';
import { DangerTriangle, LightTriangle, SolidTriangle } from '../controls/warningGlyphs';
import { desanitize } from '../messageText/htmlEntities';
import { joinPhrases } from '../text/phrases';
import { translateFormat } from '../text/translateFormat';
import { translator } from '../text/translator';
import type { ConfirmRequest, Notice } from './confirmDialogSlice';
import styles from './Dialog.module.css';

/**
 * What a dialog shows and how it may be closed, but not what its buttons do. Optional fields that
 * a helper leaves out are undefined, so the dialog that shows the content decides their defaults.
 */
export interface DialogContent {
  icon?: ReactNode;
  title: string;
  body: ReactNode;
  confirmLabel: string;
  confirmColor?: 'primary' | 'danger';
  /** True when the action can't be undone. An accidental Enter then doesn't confirm it. */
  isFinal?: boolean;
  /** "static" means that a click outside doesn't close the dialog. */
  backdrop?: true | 'static';
  /**
   * Set only for the two warnings about sending, which `armedSend` builds.
   */
  dontShowAgain?: boolean;
  /** A name that the user must type before they can confirm. */
  nameToType?: string;
  /** The button beside the main button. With "none", only the main button closes the dialog. */
  other?: 'cancel' | 'alternative' | 'none';
  /**
   * Goes with `other: 'alternative'`, as in the question about an existing group.
   */
  alternativeLabel?: string;
  /** True to show the main button's label as a tooltip too, because long labels are cut off. */
  namedButtons?: boolean;
  className?: string;
  /**
   * The stacking position. Notices and the account switch use 1070 and the question about an
   * existing group uses 1060, so the first two lie above it within the same stacking context.
   */
  zIndex?: number;
}

type RequestOf<Kind extends ConfirmRequest['kind']> = Extract<ConfirmRequest, { kind: Kind }>;

/**
 * Looks the text up when the content is built, not when the module loads. Don't move these calls
 * into module constants, because those would keep the language of the start.
 */
const text = (key: string) => translator.__(key);

/**
 * A group with a name gets a question that contains the name. Without a name, a separate complete
 * sentence is used instead of one with a gap.
 */
function leaveGroup({ teamName }: RequestOf<'leaveGroup'>): DialogContent {
  const name = desanitize(teamName);
  return {
    icon: <DangerTriangle />,
    title: text('are_you_sure'),
    body: (
      <PhraseList>
        {name ? (
          <HighlightedQueryText text={text('are_you_sure_want_leave')} value={name} slot="name" />
        ) : (
          text('are_you_sure_want_leave_this_group')
        )}
        {text('leave_not_receive_messages_group')}
      </PhraseList>
    ),
    confirmLabel: text('leave_this_group'),
    isFinal: true,
  };
}

/**
 * Besides the confirmation colour, this sets `nameToType`, so the user must type the group's name
 * first. The name is trimmed for this: for " Sales " the user types "Sales". The question itself
 * shows the name untrimmed.
 */
function deleteGroup({ teamName }: RequestOf<'deleteGroup'>): DialogContent {
  const name = desanitize(teamName);
  return {
    icon: <DangerTriangle />,
    title: text('are_you_sure'),
    body: (
      <>
        <p>
          {name ? (
            <HighlightedQueryText text={text('are_you_sure_want_delete')} value={name} slot="name" />
          ) : (
            text('are_you_sure_want_delete_this_group')
          )}
        </p>
        <p className={styles.muted}>{text('delete_group_for_everyone_warning')}</p>
      </>
    ),
    confirmLabel: text('delete_word'),
    confirmColor: 'danger',
    nameToType: name.trim(),
  };
}

function removeMember(request: RequestOf<'removeMember'>): DialogContent {
  const values = { member: desanitize(request.memberName), chat: desanitize(request.groupName) };
  // The email address has its own sentence. A null or empty address selects the sentence that has
  // no place for it.
  const body = request.memberEmailId
    ? translateFormat('are_sure_want_remove', { ...values, email: request.memberEmailId })
    : translateFormat('are_sure_want_remove_no_email', values);
  const confirmLabel = text('yes_go_ahead');
  return { icon: <DangerTriangle />, title: text('are_you_sure'), body, confirmLabel, isFinal: true };
}

function deleteMessages({ messageIds }: RequestOf<'deleteMessages'>): DialogContent {
  const count = messageIds.length;
  // Picks the plural text only for two or more messages. With three IDs, `{{count}}` in the plural
  // text becomes "3"; with one ID, the singular text is used as it is. `replace` with a string
  // changes only the first occurrence, so a translation may contain the placeholder just once.
  const counted = (one: string, many: string) =>
    count > 1 ? text(many).replace('{{count}}', String(count)) : text(one);
  return {
    title: counted('delete_message_confirm_title', 'delete_messages_confirm_title'),
    body: counted('delete_message_confirm_body', 'delete_messages_confirm_body'),
    confirmLabel: text('delete_word'),
    confirmColor: 'danger',
    isFinal: true,
    backdrop: 'static',
  };
}

/**
 * All three parameters are translation keys, not finished texts. The warning is shown in the
 * danger style above the explanation.
 */
function armedSend(title: string, warning: string, explanation: string): DialogContent {
  return {
    title: text(title),
    body: (
      <>
        <p className={styles.danger}>{text(warning)}</p>
        <p>{text(explanation)}</p>
      </>
    ),
    confirmLabel: text('send_word'),
    dontShowAgain: true,
    backdrop: 'static',
  };
}

/**
 * Splits a message into lines and ends each with a line break. In HTML messages every line gets
 * its own span, so an element must open and close within one line; a tag that spans a newline
 * would be cut apart.
 */
function noticeLines({ message, html }: Notice): ReactNode {
  // In plain messages, `<br>` tags become newlines before the entities are decoded, so "a<br/>b"
  // gives the two lines "a" and "b". In the reverse order, an escaped tag that is meant as visible
  // text could turn into a line break. HTML messages skip both steps.
  const lines = html ? message.split('\n') : desanitize(message.replace(/<br\s*\/?>/gi, '\n')).split('\n');
  return lines.map((line, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the lines of one text keep their order
    <Fragment key={index}>
      {/* biome-ignore lint/security/noDangerouslySetInnerHtml: markup notices are built from our own texts alone */}
      {html ? <span dangerouslySetInnerHTML={{ __html: line }} /> : line}
      <br />
    </Fragment>
  ));
}

function notice(request: Notice): DialogContent {
  // Recognizes an error by its title, so the caller must pass exactly the translation of
  // `error_word` in the current language. The check for `unable_to_connect` below works the same
  // way.
  const isError = request.title === text('error_word');
  // The two conditions are independent: a notice can show both triangles, one or none.
  return {
    icon: (
      <>
        {request.errorIcon && <LightTriangle />}
        {isError && <SolidTriangle />}
      </>
    ),
    title: request.title,
    body: noticeLines(request),
    confirmLabel: text('ok_word'),
    other: 'none',
    zIndex: 1070,
    ...(request.title === text('unable_to_connect') && { className: 'unable-connect-model' }),
  };
}

/**
 * Both buttons carry a group name: the main button opens the existing group and the other one
 * creates the new group. Names can make these labels long, hence `namedButtons`.
 */
function groupExists({ existingGroupName = '', newGroupName = '' }: RequestOf<'groupExists'>): DialogContent {
  const existing = desanitize(existingGroupName);
  return {
    title: text('group_already_exists'),
    body: (
      <>
        <p>
          <HighlightedQueryText
            text={text('a_group_chat_with_identical_members_already_exists')}
            value={existing}
            slot="name"
          />
        </p>
        <p>{text('what_would_you_like_to_do')}</p>
      </>
    ),
    confirmLabel: translateFormat('open_named', { name: existing }),
    other: 'alternative',
    alternativeLabel: translateFormat('create_named', { name: newGroupName }),
    namedButtons: true,
    zIndex: 1060,
    className: 'group-exists-modal',
  };
}

/**
 * For questions about actions that aren't marked as final. The parameters are translation keys.
 */
const plain = (title: string, body: string): DialogContent => ({
  title: text(title),
  body: text(body),
  confirmLabel: text('proceed'),
});

/** Returns the content of a dialog. Null for an unknown kind of request. */
export function confirmDialogContent(request: ConfirmRequest | Notice | null): DialogContent | null {
  // The optional chaining lets null fall through to `default`, so callers can pass an empty store
  // value directly.
  switch (request?.kind) {
    case 'leaveGroup':
      return leaveGroup(request as RequestOf<'leaveGroup'>);
    case 'deleteGroup':
      return deleteGroup(request as RequestOf<'deleteGroup'>);
    case 'removeMember':
      return removeMember(request);
    // `joinPhrases` skips empty phrases, so the question stands alone when there are no losses to
    // warn about.
    case 'clearCache':
      return {
        title: text('clear_cache'),
        body: joinPhrases(text('clear_cache_question'), request.losses),
        confirmLabel: text('clear_cache'),
        confirmColor: 'danger',
        isFinal: true,
      };
    case 'deleteProfilePhoto':
      return {
        title: text('delete_profile_photo'),
        body: text('delete_profile_warning_full_text'),
        confirmLabel: text('delete_word'),
        isFinal: true,
        backdrop: 'static',
      };
    case 'markAllAsRead':
      return plain('mark_all_as_read', 'mark_all_as_read_message');
    case 'markChatAsRead':
      return plain('mark_conversation_as_read', 'mark_conversation_as_read_message');
    case 'deleteMessages':
      return deleteMessages(request);
    case 'importantMessage':
      return armedSend('important_message', 'sending_important_message', 'chat_important_armed');
    case 'readReceipt':
      return armedSend('read_receipt', 'requesting_read_receipt', 'receiver_read_receipt_message_text');
    case 'groupExists':
      return groupExists(request);
    // `isLoggedIn` selects both the title and the text: a switch between accounts or a first
    // sign-in. Both texts receive the email address, and a warning about losses follows if there
    // is one.
    case 'switchAccount':
      return {
        title: text(request.isLoggedIn ? 'switch_account_title' : 'sign_in'),
        body: joinPhrases(
          translateFormat(request.isLoggedIn ? 'switch_account_text' : 'sign_in_link_text', { email: request.email }),
          request.losses,
        ),
        confirmLabel: text('switch_account_confirm'),
        // A sign-in link can be opened while another dialog is open. The question whether to switch accounts must be
        // above that dialog.
        zIndex: 1070,
      };
    case 'notice':
      return notice(request);
    default:
      return null;
  }
}
