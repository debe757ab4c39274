/*
 * Draws the row of tools for the question field, ending with the button that sends or stops. All
 * state about the question comes from the composer, and each click goes back to it through a
 * callback. The bar itself only tracks its own element, a hidden file input and whether there is
 * room for labels. That last value is handed to most of the tools, which then show just their
 * icons.
 */
import { Menu } from '@mantine/core';
import {
  ArrowUp,
  AtSign,
  AudioLines,
  BookOpen,
  Ellipsis,
  Eraser,
  ExternalLink,
  type LucideIcon,
  Paperclip,
  Plus,
  Square,
} from 'lucide-react';
import { type Ref, useRef } from 'react';
import { DictationMicButton } from '../../aiNotepad/dictation/DictationMicButton';
import type { ComposerDictation } from '../../aiNotepad/dictation/useComposerDictation';
import { ActionsDropdown, ActionsDropdownItem } from '../../foundation/controls/ActionsDropdown';
import controls from '../../foundation/controls/controls.module.css';
import { DropdownDivider } from '../../foundation/controls/DropdownDivider';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import type { AskAiAgent } from '../records/askAiRecords';
import { ServerIcon } from '../ServerIcon';
import styles from './AskAiComposer.module.css';
import { fileLimitText } from './addComposerFiles';
import { useCompactToolbar } from './useCompactToolbar';

/**
 * Only preselects files in the system's file dialog. It does not cover dropped or pasted files,
 * and a dialog may let the user choose others, so the composer still has to check what it gets.
 */
const FILE_TYPES = 'image/png,image/jpeg,image/webp,image/gif,application/pdf,.doc,.docx,.xls,.xlsx,.csv,text/plain';

interface ComposerToolBarProps {
  streaming: boolean;
  uploading: boolean;
  /**
   * Also true while an answer is streaming, which is why the attach button does not test
   * `streaming` separately.
   */
  isFull: boolean;
  canSend: boolean;
  most: number;
  agents: readonly AskAiAgent[];
  agent: AskAiAgent | null;
  voiceEnabled: boolean;
  clearEnabled: boolean;
  isSuggestionOffered: boolean;
  dictation: ComposerDictation;
  onPickAgent: (agent: AskAiAgent | null) => void;
  onFiles: (files: File[]) => void;
  onOpenPrompts: () => void;
  onOpenVoice: () => void;
  onNewChat: () => void;
  onClear: () => void;
  onOpenInBrowser: () => void;
  onUseSuggestion: () => void;
  onSend: () => void;
  onStop: () => void;
}

/**
 * `label` is the accessible name as well as the visible text, so a compact tool without text can
 * still be announced.
 */
interface ToolProps {
  /**
   * The surrounding menu needs the real button element to position itself. The ref reaches it with
   * the other attributes in `button`.
   */
  ref?: Ref<HTMLButtonElement>;
  icon: LucideIcon;
  label: string;
  title: string;
  isCompact: boolean;
  /**
   * Replaces the icon with a spinner but does not disable the button.
   */
  isBusy?: boolean;
  /**
   * False and undefined both leave out the `data-on` attribute; React would otherwise write the
   * text "false" into it.
   */
  isOn?: boolean;
  disabled?: boolean;
  onClick?: () => void;
}

/** `button` contains further attributes of the HTML button, for example those that a surrounding menu adds. */
function Tool({ icon, label, title, isCompact, isBusy = false, isOn, ...button }: ToolProps) {
  return (
    <button
      type="button"
      {...button}
      className={styles.tool}
      title={title}
      aria-label={label}
      data-on={isOn || undefined}
    >
      {isBusy ? <Spinner size={16} /> : <Icon icon={icon} size={16} />}
      {!isCompact && <span>{label}</span>}
    </button>
  );
}

/**
 * The menu does not return the focus to its button, because the composer's `onPickAgent` moves it
 * to the question field. The entry for no agent appears only when one is chosen. The current agent
 * is found by alias, so it need not be the same object as the one in the list.
 */
function AgentMenu({
  agents,
  agent,
  streaming,
  isCompact,
  onPickAgent,
}: ComposerToolBarProps & { isCompact: boolean }) {
  return (
    <Menu position="top-start" returnFocus={false}>
      <Menu.Target>
        <Tool
          icon={AtSign}
          label={translator.__('ask_ai_tool_agent')}
          title={translator.__('ask_ai_tool_agent_title')}
          isCompact={isCompact}
          isOn={agent !== null}
          disabled={streaming || agents.length === 0}
        />
      </Menu.Target>
      <Menu.Dropdown className={styles.agentMenu}>
        <Menu.Label>{translator.__('ask_ai_agent_menu_header')}</Menu.Label>
        {agent && <Menu.Item onClick={() => onPickAgent(null)}>{translator.__('ask_ai_agent_none')}</Menu.Item>}
        {agents.map((each) => (
          <Menu.Item
            key={each.alias}
            leftSection={<ServerIcon name={each.icon} />}
            aria-current={each.alias === agent?.alias || undefined}
            onClick={() => onPickAgent(each)}
          >
            <span className={controls.menuLabel}>
              {each.name}
              {each.description && <small>{each.description}</small>}
            </span>
          </Menu.Item>
        ))}
      </Menu.Dropdown>
    </Menu>
  );
}

/**
 * Starting a new chat and clearing wait until the answer has ended, while opening in the browser
 * stays possible throughout.
 */
function MoreMenu({ streaming, clearEnabled, onNewChat, onClear, onOpenInBrowser }: ComposerToolBarProps) {
  return (
    <ActionsDropdown
      label={translator.__('ask_ai_tool_more')}
      tooltip
      direction="up"
      toggleContent={<Icon icon={Ellipsis} size={16} />}
    >
      <ActionsDropdownItem
        icon={<Icon icon={Plus} size={16} />}
        label={translator.__('ask_ai_new_chat')}
        disabled={streaming}
        onClick={onNewChat}
      />
      {clearEnabled && (
        <ActionsDropdownItem
          icon={<Icon icon={Eraser} size={16} />}
          label={translator.__('ask_ai_clear_conversation')}
          disabled={streaming}
          onClick={onClear}
        />
      )}
      <DropdownDivider />
      <ActionsDropdownItem
        icon={<Icon icon={ExternalLink} size={16} />}
        label={translator.__('ask_ai_open_in_browser')}
        onClick={onOpenInBrowser}
      />
    </ActionsDropdown>
  );
}

/**
 * Shows either a button that takes the suggestion, with the same effect as the Tab key, or a plain
 * reminder of how to send. In a compact bar the button shortens to 'Tab' but keeps the full
 * wording for screen readers, and the reminder loses its text but keeps its tooltip.
 */
function Hint({ isOffered, isCompact, onUse }: { isOffered: boolean; isCompact: boolean; onUse: () => void }) {
  if (isOffered) {
    const keys = translator.__('ask_ai_suggestion_tab');
    return (
      <button
        type="button"
        className={`${controls.link} ${styles.hint}`}
        title={translator.__('ask_ai_follow_up_draft')}
        aria-label={keys}
        aria-keyshortcuts="Tab"
        onClick={onUse}
      >
        {isCompact ? 'Tab' : keys}
      </button>
    );
  }
  return (
    <span className={styles.hint} title={translator.__('ask_ai_keyboard_help')}>
      {!isCompact && translator.__('ask_ai_enter_to_send')}
    </span>
  );
}

export function ComposerToolBar(props: ComposerToolBarProps) {
  const { streaming, uploading, isFull, canSend, most, isSuggestionOffered } = props;
  const bar = useRef<HTMLDivElement>(null);
  // The file input is hidden; the attach tool opens its dialog by clicking it from code.
  const chooser = useRef<HTMLInputElement>(null);
  // The second argument sums up which contents are shown, for example 'true false false' with
  // voice enabled, no suggestion and no dictation. A new tool that comes and goes should be added
  // to it, because its arrival changes the space the row needs.
  const isCompact = useCompactToolbar(
    bar,
    `${props.voiceEnabled} ${isSuggestionOffered} ${props.dictation.phase === 'listening'}`,
  );
  const sendLabel = translator.__('ask_ai_send');
  const stopLabel = translator.__('ask_ai_stop');
  // Send and stop share one place, and only one of them exists at a time. Stop is never disabled,
  // whereas send follows `canSend`. The prompt library also stays available during an answer.
  return (
    <div ref={bar} className={styles.tools}>
      <AgentMenu {...props} isCompact={isCompact} />
      <Tool
        icon={Paperclip}
        label={translator.__('ask_ai_tool_attach')}
        title={fileLimitText('ask_ai_tool_attach_title', most)}
        isCompact={isCompact}
        isBusy={uploading}
        disabled={isFull}
        onClick={() => chooser.current?.click()}
      />
      <input
        ref={chooser}
        type="file"
        multiple
        hidden
        accept={FILE_TYPES}
        onChange={({ currentTarget }) => {
          // The files are copied into an array first, because clearing the value below also
          // empties the input's own list. An empty selection is passed on too, and the composer
          // ignores it.
          props.onFiles([...(currentTarget.files ?? [])]);
          // The value is cleared, because choosing the same file again would otherwise trigger no event.
          currentTarget.value = '';
        }}
      />
      <Tool
        icon={BookOpen}
        label={translator.__('ask_ai_tool_prompts')}
        title={translator.__('ask_ai_tool_prompts_title')}
        isCompact={isCompact}
        onClick={props.onOpenPrompts}
      />
      <DictationMicButton
        dictation={props.dictation}
        disabled={streaming}
        iconOnly={isCompact}
        className={styles.tool}
        testId="ask-ai-mic"
      />
      {props.voiceEnabled && (
        <Tool
          icon={AudioLines}
          label={translator.__('ask_ai_tool_voice')}
          title={translator.__('ask_ai_tool_voice_title')}
          isCompact={isCompact}
          disabled={streaming}
          onClick={props.onOpenVoice}
        />
      )}
      <MoreMenu {...props} />
      <Hint isOffered={isSuggestionOffered} isCompact={isCompact} onUse={props.onUseSuggestion} />
      {streaming ? (
        <button type="button" className={styles.send} aria-label={stopLabel} title={stopLabel} onClick={props.onStop}>
          <Icon icon={Square} size={12} fill="currentColor" />
        </button>
      ) : (
        <button
          type="button"
          className={styles.send}
          aria-label={sendLabel}
          title={`${sendLabel} (Enter)`}
          disabled={!canSend}
          onClick={props.onSend}
        >
          <Icon icon={ArrowUp} size={18} />
        </button>
      )}
    </div>
  );
}
