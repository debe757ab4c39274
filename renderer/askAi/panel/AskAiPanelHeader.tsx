/*
 * Draws the top of the panel in two forms: a compact one for the docked panel and a wider one with
 * a subtitle for the page. The title is the name of the open conversation if it is known, and
 * otherwise the name of the view. Starting a chat and removing the pinned agent are dispatched
 * here. Everything else goes back to the panel through callbacks, since the panel holds the
 * dialogs, the rail and the handle for find.
 */
import { ArrowLeft, Eraser, History, type LucideIcon, Maximize2, Pin, Plus, Search, X } from 'lucide-react';
import { useDispatch, useSelector } from 'react-redux';
import { translateKeyNames } from '../../../common/keyNames';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { NavigationToggle } from '../../foundation/places/NavigationToggle';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import {
  selectAskAiClearEnabled,
  selectAskAiConversationId,
  selectAskAiPinnedAgent,
  selectAskAiView,
} from '../state/askAiSelectors';
import type { AskAiState } from '../state/askAiState';
import styles from './AskAiPanel.module.css';
import { clearAskAiPinnedAgentAsync } from './actions/clearAskAiPinnedAgentAsync';
import { startNewAskAiChatAsync } from './conversationThunks';
import type { PanelDialog } from './panelDialog';

/**
 * Translation keys, which are translated only when they are used. The `Record` type makes the
 * compiler demand an entry for each kind of view. Subtitles appear only in the header of the page.
 */
const titles: Record<AskAiState['view']['kind'], { title: string; subtitle: string }> = {
  chat: { title: 'ask_ai_nav_chat', subtitle: 'ask_ai_chat_subtitle' },
  history: { title: 'ask_ai_history_title', subtitle: 'ask_ai_history_subtitle' },
  saved: { title: 'ask_ai_saved_answers', subtitle: 'ask_ai_saved_subtitle' },
  prompts: { title: 'ask_ai_nav_prompts', subtitle: 'ask_ai_prompts_subtitle' },
  memory: { title: 'ask_ai_nav_memory', subtitle: 'ask_ai_memory_subtitle' },
};

/**
 * Returns a string, so `useSelector` can compare results by value. The array built on each call
 * therefore causes no extra renders, as it would if it were returned.
 */
function selectTitle({ askAi }: RootState): string {
  // `threads` has only the latest conversations. Older ones are opened from the search results.
  const known = [...askAi.threads, ...askAi.threadSearch.results];
  // Finds nothing unless the conversation is shown. Example: in the history, the title is that of
  // the `history` entry even though a conversation is still open in the store. If a conversation
  // is in both lists, the entry from `threads` comes first.
  const thread = known.find(({ id }) => askAi.view.kind === 'chat' && id === askAi.conversationId);
  // `||` and not `??`, so that a thread with an empty title also falls back to the name of the
  // view.
  return thread?.title || translator.__(titles[askAi.view.kind].title);
}

interface HeaderButtonProps {
  icon: LucideIcon;
  /**
   * Translation key for both the tooltip and the name that screen readers use.
   */
  label: string;
  /** Keyboard shortcut for the tooltip. */
  keys?: string;
  /**
   * The same shortcut in the notation of `aria-keyshortcuts`, such as `Meta+F Control+F`. Both
   * values only describe the shortcut; this button does not listen for keys.
   */
  shortcuts?: string;
  disabled?: boolean;
  onClick: () => void;
}

function HeaderButton({ icon, label, keys = '', shortcuts, disabled, onClick }: HeaderButtonProps) {
  // `keys` is appended to this text without a separator, so it must begin with its own space. It
  // is left out of `aria-label`, where `aria-keyshortcuts` gives the same information.
  const text = translator.__(label);
  return (
    <button
      type="button"
      className={controls.iconButton}
      aria-label={text}
      aria-keyshortcuts={shortcuts}
      title={text + translateKeyNames(keys)}
      disabled={disabled}
      onClick={onClick}
    >
      <Icon icon={icon} />
    </button>
  );
}

/** Shows the agent that answers follow-up questions until the user changes the subject, with a button to remove it. */
function PinnedAgent() {
  const dispatch = useDispatch<AppDispatch>();
  const agent = useSelector(selectAskAiPinnedAgent);
  if (!agent) return null;
  // The name is inserted by a function because `replace` gives `$` a special meaning in a plain
  // string. Example: the label `A$&B` would otherwise appear as `A{name}B`.
  return (
    <div className={styles.pinned} title={translator.__('ask_ai_pinned_title')}>
      <Icon icon={Pin} size={14} />
      <span>{translator.__('ask_ai_pinned_with').replace('{name}', () => agent.label)}</span>
      <button
        type="button"
        className={`${controls.iconButton} ${controls.small}`}
        aria-label={translator.__('ask_ai_pinned_clear')}
        title={translator.__('ask_ai_pinned_clear')}
        onClick={() => void dispatch(clearAskAiPinnedAgentAsync())}
      >
        <Icon icon={X} size={14} />
      </button>
    </div>
  );
}

interface AskAiPanelHeaderProps {
  docked: boolean;
  isRailShown: boolean;
  onShowRail: () => void;
  onFind: () => void;
  onDialog: (dialog: PanelDialog) => void;
  onSelectView: (view: AskAiState['view']) => void;
  onExpand?: () => void;
  onClose?: () => void;
}

export function AskAiPanelHeader(props: AskAiPanelHeaderProps) {
  const { docked, isRailShown, onShowRail, onFind, onDialog, onSelectView, onExpand, onClose } = props;
  const dispatch = useDispatch<AppDispatch>();
  const { kind } = useSelector(selectAskAiView);
  const title = useSelector(selectTitle);
  const conversationId = useSelector(selectAskAiConversationId);
  const isClearEnabled = useSelector(selectAskAiClearEnabled);
  // This and the next selector return booleans, so the header is not rendered again through them
  // for each piece of text that is added to an answer.
  const isStreaming = useSelector(({ askAi }: RootState) => askAi.status === 'streaming');
  const isEmpty = useSelector(({ askAi }: RootState) => askAi.messages.length === 0);
  const isChat = kind === 'chat';
  // The docked panel has no rail, so the header itself offers a new chat and the history, or the
  // way back to the conversation from another view. Find and clear are left out here.
  if (docked) {
    return (
      <>
        <header className={styles.header}>
          <h2 title={title} dir="auto">
            {title}
          </h2>
          {isChat ? (
            <>
              <HeaderButton
                icon={Plus}
                label="ask_ai_new_chat"
                disabled={isStreaming}
                onClick={() => void dispatch(startNewAskAiChatAsync())}
              />
              <HeaderButton
                icon={History}
                label="ask_ai_history_title"
                onClick={() => onSelectView({ kind: 'history' })}
              />
            </>
          ) : (
            <HeaderButton
              icon={ArrowLeft}
              label="ask_ai_dock_back_to_conversation"
              onClick={() => onSelectView({ kind: 'chat' })}
            />
          )}
          {onExpand && <HeaderButton icon={Maximize2} label="ask_ai_dock_expand" onClick={onExpand} />}
          {onClose && <HeaderButton icon={X} label="ask_ai_dock_close" onClick={onClose} />}
        </header>
        {isChat && <PinnedAgent />}
      </>
    );
  }
  // Clearing needs a conversation with an ID and messages, and no answer in progress. The button
  // only asks for the confirmation dialog and passes the current ID along. The ID is checked again
  // in `onClick` because the compiler does not conclude from `disabled` that it is set.
  return (
    <header className={styles.header}>
      {!isRailShown && (
        <NavigationToggle isShown={false} label={translator.__('ask_ai_nav_show')} onToggle={onShowRail} />
      )}
      <div className={styles.titles}>
        <h1 title={title} dir="auto">
          {title}
        </h1>
        <p>{translator.__(titles[kind].subtitle)}</p>
      </div>
      {isChat && <PinnedAgent />}
      {isChat && (
        <HeaderButton
          icon={Search}
          label="ask_ai_find"
          keys=" (⌘F / Ctrl+F)"
          shortcuts="Meta+F Control+F"
          onClick={onFind}
        />
      )}
      {isChat && isClearEnabled && (
        <HeaderButton
          icon={Eraser}
          label="ask_ai_clear"
          disabled={isStreaming || isEmpty || !conversationId}
          onClick={() => conversationId && onDialog({ kind: 'clear', conversationId })}
        />
      )}
    </header>
  );
}
