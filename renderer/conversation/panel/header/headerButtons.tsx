/*
 * Renders the icon buttons of a conversation header. The mute, search and shared-files buttons
 * hand their label, icon and handler to one common button and leave the effect of a click to their
 * caller. The Ask AI button takes everything from the store instead: one selector decides whether
 * it appears, another whether it looks pressed, and a click dispatches a thunk that opens or
 * closes the dock.
 */
import { File, type LucideIcon, Search, Sparkles, VolumeX } from 'lucide-react';
import { useDispatch, useSelector } from 'react-redux';
import { selectAskAiDockShown } from '../../../askAi/dock/dockSelectors';
import { openAskAiDockFocused } from '../../../askAi/dock/openAskAiDockFocused';
import { mutedUntilLabel } from '../../../chats/wording/mutedUntilLabel';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import type { AppDispatch, AppThunk } from '../../../foundation/store/store';
import { translator } from '../../../foundation/text/translator';
import { selectAskAiDockAvailable } from '../../../navigation/askAiDockSelectors';
import { navigationSliceActions } from '../../../navigation/navigationSlice';
import type { Chat } from '../../../server/chatAdapters/records';

interface HeaderButtonProps {
  label: string;
  icon: LucideIcon;
  onClick: () => void;
  testId: string;
  id?: string;
}

/**
 * The button has no visible text, so `label` goes into `title`, which gives it both a tooltip and
 * an accessible name.
 */
function HeaderButton({ label, icon, onClick, testId, id }: HeaderButtonProps) {
  return (
    <button
      type="button"
      id={id}
      className={`${controls.iconButton} btn-panel__btn`}
      title={label}
      data-testid={testId}
      onClick={onClick}
    >
      <Icon icon={icon} />
    </button>
  );
}

interface MutedHeaderButtonProps extends Pick<Chat, 'muteEndTime'> {
  onUnmute: () => void;
}

export const MutedHeaderButton = ({ muteEndTime, onUnmute }: MutedHeaderButtonProps) => (
  <HeaderButton
    id="header-muted-indicator"
    label={mutedUntilLabel(muteEndTime)}
    icon={VolumeX}
    testId="header-unmute"
    onClick={onUnmute}
  />
);

export const SearchHeaderButton = ({ onSearch }: { onSearch: () => void }) => (
  <HeaderButton
    label={translator.__('chat_search_in_conversation')}
    icon={Search}
    testId="header-search"
    onClick={onSearch}
  />
);

export const SharedFilesHeaderButton = ({ onOpenFiles }: { onOpenFiles: () => void }) => (
  <HeaderButton label={translator.__('shared_files')} icon={File} testId="header-shared-files" onClick={onOpenFiles} />
);

/**
 * The state is read when the click is handled, not taken from the last render. The choice between
 * closing and opening thus fits the store even if it has changed since then.
 */
const toggleAskAiDock = (): AppThunk => (dispatch, getState) => {
  dispatch(selectAskAiDockShown(getState()) ? navigationSliceActions.closeAskAiDock() : openAskAiDockFocused());
};

/**
 * The label stays the same in both states, because `aria-pressed` already tells whether the dock
 * is open. The filled star shows it to the eye.
 */
function AskAiDockToggle({ isOpen, onToggle }: { isOpen: boolean; onToggle: () => void }) {
  const label = translator.__('ask_ai_dock_open');
  return (
    <button
      type="button"
      className={`${controls.iconButton} btn-panel__btn`}
      title={label}
      aria-pressed={isOpen}
      data-testid="header-ask-ai"
      data-askai-dock-toggle=""
      onClick={onToggle}
    >
      <Icon icon={Sparkles} fill={isOpen ? 'currentColor' : 'none'} />
    </button>
  );
}

/**
 * Opens or closes the Ask AI panel beside the conversation. When the panel closes, the focus returns to the text that
 * the user was writing, or else to this button.
 */
export function AskAiDockHeaderButton() {
  const dispatch = useDispatch<AppDispatch>();
  const isOffered = useSelector(selectAskAiDockAvailable);
  const isOpen = useSelector(selectAskAiDockShown);
  // When the dock isn't offered, the falsy value itself is returned, and React renders nothing for
  // it.
  return isOffered && <AskAiDockToggle isOpen={isOpen} onToggle={() => dispatch(toggleAskAiDock())} />;
}
