import {
  Bookmark,
  BookOpen,
  Brain,
  ExternalLink,
  Gauge,
  type LucideIcon,
  MessageSquare,
  Pin,
  Plus,
  Route,
  Search,
  SlidersHorizontal,
  Sparkles,
} from 'lucide-react';
import type { ReactNode } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { useStableRows } from '../../foundation/inputGuard/useStableRows';
import { PlaceCount, PlaceRow } from '../../foundation/places/PlaceRow';
import { PlacesHeading, PlacesNav } from '../../foundation/places/PlacesNav';
import { translator } from '../../foundation/text/translator';
import type { AskAiLinks, AskAiThread } from '../records/askAiRecords';
import type { AskAiState } from '../state/askAiState';
import { AskAiThreadMenu } from './AskAiThreadMenu';
import styles from './AskAiThreadRail.module.css';

type AskAiWebPage = 'journeys' | 'dashboard' | 'admin';

interface AskAiThreadRailProps {
  view: AskAiState['view'];
  savedEnabled: boolean;
  /** The company's name for the assistant. */
  title: string;
  threads: readonly AskAiThread[];
  activeThreadId: string | null;
  openingThreadId?: string | null;
  links: AskAiLinks;
  threadActionsBusy: boolean;
  onNewChat: () => void;
  onSelectThread: (id: string) => void;
  onSelect: (view: AskAiState['view']) => void;
  onOpenWeb: (page: AskAiWebPage) => void;
  onCollapse: () => void;
  /** Undefined when the user is not allowed to rename or pin conversations. */
  onRename?: (thread: AskAiThread) => void;
  onPin?: (thread: AskAiThread) => void;
}

const MOST_RECENT = 10;

const webPages: { page: AskAiWebPage; icon: LucideIcon }[] = [
  { page: 'journeys', icon: Route },
  { page: 'dashboard', icon: Gauge },
  { page: 'admin', icon: SlidersHorizontal },
];

interface RowProps {
  icon: LucideIcon;
  label: string;
  onClick: () => void;
  isCurrent?: boolean;
  isBusy?: boolean;
  children?: ReactNode;
}

const Row = ({ icon, isBusy = false, ...row }: RowProps) => (
  <PlaceRow
    {...row}
    icon={isBusy ? <Spinner size={16} /> : <Icon icon={icon} size={16} />}
    aria-busy={isBusy || undefined}
  />
);

const Heading = ({ label }: { label: string }) => <PlacesHeading text={translator.__(label)} />;

/** True when each row has the same place in both lists. A conversation has a row once it has a title. */
function isStill(shown: readonly AskAiThread[], latest: readonly AskAiThread[]): boolean {
  const rowsOf = (threads: readonly AskAiThread[]) =>
    threads.filter(({ title }) => title).map(({ id, pinned }) => `${id} ${pinned}`);
  return rowsOf(shown).join() === rowsOf(latest).join();
}

/** Navigation of the assistant: conversations, the library and web pages. */
export function AskAiThreadRail(props: AskAiThreadRailProps) {
  const { view, title, activeThreadId, links, threadActionsBusy, onSelect, onRename, onPin } = props;
  // The conversation moves to the top shortly after an answer, when the user may be clicking on another one.
  const threads = useStableRows({ latest: props.threads, isStill });
  const titled = threads.filter((thread) => thread.title);
  const pinned = titled.filter((thread) => thread.pinned);
  const recent = titled.filter((thread) => !thread.pinned).slice(0, MOST_RECENT);
  const offered = webPages.filter(({ page }) => links[page]);

  const drawView = (kind: AskAiState['view']['kind'], icon: LucideIcon, label: string) => (
    <Row icon={icon} label={translator.__(label)} isCurrent={view.kind === kind} onClick={() => onSelect({ kind })} />
  );
  const drawThread = (thread: AskAiThread) => (
    <div key={thread.id} className={styles.thread}>
      <Row
        icon={thread.pinned ? Pin : MessageSquare}
        label={thread.title ?? ''}
        isCurrent={view.kind === 'chat' && thread.id === activeThreadId}
        isBusy={thread.id === props.openingThreadId}
        onClick={() => props.onSelectThread(thread.id)}
      />
      {onRename && onPin && (
        <AskAiThreadMenu thread={thread} busy={threadActionsBusy} onRename={onRename} onPin={onPin} />
      )}
    </div>
  );

  return (
    <PlacesNav
      label={translator.__('ask_ai_nav_label')}
      icon={<Icon icon={Sparkles} />}
      title={title}
      hideLabel={translator.__('ask_ai_nav_hide')}
      onHide={props.onCollapse}
    >
      <Heading label="ask_ai_nav_group_chats" />
      <Row icon={Plus} label={translator.__('ask_ai_new_chat')} onClick={props.onNewChat} />
      {drawView('history', Search, 'ask_ai_history_search')}
      {pinned.length > 0 && <Heading label="ask_ai_threads_pinned" />}
      {/* Pinned and recent conversations form one list. With two lists, React would recreate a conversation's row when it is pinned, and the menu button in it would lose the keyboard focus. */}
      {[
        ...pinned.map(drawThread),
        pinned.length > 0 && recent.length > 0 && <Heading key="recent" label="ask_ai_threads_recent" />,
        ...recent.map(drawThread),
      ]}
      <Heading label="ask_ai_nav_group_library" />
      {props.savedEnabled && drawView('saved', Bookmark, 'ask_ai_saved_answers')}
      {drawView('prompts', BookOpen, 'ask_ai_nav_prompts')}
      {drawView('memory', Brain, 'ask_ai_nav_memory')}
      {offered.length > 0 && <Heading label="ask_ai_nav_group_more" />}
      {offered.map(({ page, icon }) => (
        <Row key={page} icon={icon} label={translator.__(`ask_ai_nav_${page}`)} onClick={() => props.onOpenWeb(page)}>
          <PlaceCount title={translator.__('ask_ai_opens_in_browser')}>
            <Icon icon={ExternalLink} size={14} />
          </PlaceCount>
        </Row>
      ))}
    </PlacesNav>
  );
}
