import { File, type LucideIcon, Search, VolumeX } from 'lucide-react';
import { mutedUntilLabel } from '../../../chats/wording/mutedUntilLabel';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import { translator } from '../../../foundation/text/translator';
import type { Chat } from '../../../server/chatAdapters/records';

interface HeaderButtonProps {
  label: string;
  icon: LucideIcon;
  onClick: () => void;
  testId: string;
  id?: string;
}

export function HeaderButton({ label, icon, onClick, testId, id }: HeaderButtonProps) {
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
