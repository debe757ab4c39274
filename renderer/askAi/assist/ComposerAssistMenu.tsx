/*
 * Shows the writing help menu of a text field, the undo button and the preview of a suggestion. A
 * chosen item calls run from useComposerAssist, whose preview then comes back through the same
 * hook and is drawn in the host element. From there the user applies, retries or discards it. A
 * field with text offers the modes, an empty one offers only a suggested reply.
 */
import { Sparkles } from 'lucide-react';
import { Fragment, useRef } from 'react';
import { createPortal } from 'react-dom';
import { maxLengthTextBox } from '../../composer/draftLength';
import { ActionsDropdown, ActionsDropdownItem } from '../../foundation/controls/ActionsDropdown';
import controls from '../../foundation/controls/controls.module.css';
import { DropdownDivider } from '../../foundation/controls/DropdownDivider';
import { Icon } from '../../foundation/controls/Icon';
import { returnFocusToText } from '../../foundation/inputGuard/intendedTextField';
import { translator } from '../../foundation/text/translator';
import type { ComposerAssistMode } from '../../server/apiSchemas/askAi';
import styles from './ComposerAssist.module.css';
import { ComposerAssistPreview } from './ComposerAssistPreview';
import type { AssistAction, AssistReplyContext } from './requestWritingHelp';
import { useComposerAssist } from './useComposerAssist';

interface ComposerAssistMenuProps {
  place: string;
  draftHtml: string;
  modes: readonly ComposerAssistMode[];
  context: AssistReplyContext | null;
  canSuggest: boolean;
  disabled: boolean;
  onReplaceDraft: (html: string) => void;
  /** ID of the element in which the suggestion is shown. */
  previewHostId: string;
}

/**
 * A divider goes above "shorten" unless it is the first item: ["proofread", "shorten"] gets one,
 * ["shorten"] gets none.
 */
function DraftItems({ modes, draft, run }: Pick<ComposerAssistMenuProps, 'modes'> & DraftItemsProps) {
  // The markup is measured, not the visible text, so mentions count with their tags. A draft of
  // exactly the maximum length is still accepted. Beyond it the items stay listed but disabled,
  // and a note gives the reason.
  const isTooLong = draft.length > maxLengthTextBox;
  return (
    <>
      {modes.map((mode, place) => (
        <Fragment key={mode}>
          {mode === 'shorten' && place > 0 && <DropdownDivider />}
          <ActionsDropdownItem
            label={translator.__(`ask_ai_assist_${mode}`)}
            disabled={isTooLong}
            testId={`assist-${mode}`}
            onClick={() => run(mode)}
          />
        </Fragment>
      ))}
      {isTooLong && <p className={styles.note}>{translator.__('ask_ai_assist_too_long')}</p>}
    </>
  );
}

interface DraftItemsProps {
  /** The content of the text field, in the markup of chat messages instead of HTML. */
  draft: string;
  /**
   * Receives a mode from the items here; the menu itself also calls the hook's run with "suggest"
   * when the field is empty.
   */
  run: (action: AssistAction) => void;
}

/**
 * Without a context this is null and the preview shows no label. Scopes other than "thread" get
 * the reply wording.
 */
const contextLabelOf = (context: AssistReplyContext | null) =>
  context && translator.__(`ask_ai_assist_${context.scope === 'thread' ? 'thread' : 'reply'}_context`);

/** The menu with the AI writing help of a text field. The user decides whether to use a suggested text. */
export function ComposerAssistMenu(props: ComposerAssistMenuProps) {
  const { modes, canSuggest, context, disabled, previewHostId } = props;
  // The hook has to run before the early return below, because React needs the same hooks in each
  // render. Its state therefore also outlasts a time when the menu is hidden.
  const { draft, preview, run, apply, discard, takeBack } = useComposerAssist(props);
  const tools = useRef<HTMLSpanElement>(null);
  // With modes ["shorten"] and canSuggest false, the menu appears once the field has text and goes
  // away when it is emptied.
  const isUseful = draft ? modes.length > 0 : canSuggest;
  // An available undo keeps the component visible even when the menu has nothing to offer. Being
  // disabled hides everything, including an open preview.
  if (disabled || !(isUseful || takeBack)) return null;
  // Discarding removes the button that was just clicked, and the keyboard focus with it. The first
  // button inside the span is passed on as the starting point for returning the focus, or null if
  // there is none.
  const giveUp = () => {
    discard();
    returnFocusToText(tools.current?.querySelector('button') ?? null);
  };
  // Retrying repeats the action stored in the preview, so it doesn't depend on what the menu
  // offers by then.
  const shown = preview && (
    <ComposerAssistPreview
      preview={preview}
      draft={draft}
      contextLabel={contextLabelOf(context)}
      onApply={apply}
      onRetry={() => void run(preview.action)}
      onDiscard={giveUp}
    />
  );
  // Looked up on each render. While no element has this ID, the preview is drawn inside the span
  // instead of through a portal, so it isn't lost.
  const host = document.getElementById(previewHostId);
  return (
    <span ref={tools} className={styles.tools}>
      {isUseful && (
        <ActionsDropdown
          label={translator.__('ask_ai_assist_title')}
          tooltip
          direction="up"
          toggleProps={{ disabled: preview?.outcome === null, 'data-testid': 'composer-assist' }}
          toggleContent={<Icon icon={Sparkles} />}
          menuTestId="composer-assist-menu"
        >
          {draft ? (
            <DraftItems modes={modes} draft={draft} run={(action) => void run(action)} />
          ) : (
            <ActionsDropdownItem
              label={translator.__('ask_ai_assist_suggest')}
              testId="assist-suggest"
              onClick={() => void run('suggest')}
            />
          )}
        </ActionsDropdown>
      )}
      {takeBack && (
        <button
          type="button"
          className={`${controls.link} ${styles.undo}`}
          data-testid="assist-undo"
          onClick={takeBack}
        >
          {translator.__('ask_ai_assist_undo')}
        </button>
      )}
      {shown && (host ? createPortal(shown, host) : shown)}
    </span>
  );
}
