/*
 * Lays out the assistant: a rail with the threads, a header, the current view and the dialogs.
 * What several of these need is kept here and passed down with callbacks: the open dialog, the
 * visibility of the rail and the notice about a failed save. The hooks for opening threads and
 * saving preferences are also called here once, so that rail, views and dialogs agree on which
 * thread is being opened or saved. The view kind in the store chooses between the conversation and
 * the other views.
 */
import { type ReactNode, useRef, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { AskAiChatAccount } from '../chat/toAskAiAgentPerson';
import { openAskAiWebPage } from '../loaders/openAskAiWebPage';
import { AskAiThreadRail } from '../rail/AskAiThreadRail';
import type { AskAiThread } from '../records/askAiRecords';
import {
  selectAskAiConversationId,
  selectAskAiLinks,
  selectAskAiThreads,
  selectAskAiView,
} from '../state/askAiSelectors';
import { AskAiChatView, type AskAiChatViewHandle } from './AskAiChatView';
import styles from './AskAiPanel.module.css';
import { AskAiPanelBody, type ThreadActions } from './AskAiPanelBody';
import { AskAiPanelDialogs } from './AskAiPanelDialogs';
import { AskAiPanelHeader } from './AskAiPanelHeader';
import { startNewAskAiChatAsync } from './conversationThunks';
import { PanelAlert } from './PanelAlert';
import type { PanelDialog } from './panelDialog';
import { usePanelLoading } from './usePanelLoading';
import { type ThreadOpening, useThreadOpening } from './useThreadOpening';
import { useThreadPreferences } from './useThreadPreferences';

interface AskAiPanelProps {
  /** True when the assistant is shown in a panel next to a chat instead of on its own page. */
  docked?: boolean;
  /**
   * The header shows the buttons for expanding and closing only when docked, and each only if its
   * callback is passed.
   */
  onExpand?: () => void;
  onClose?: () => void;
  /** Shows what the next question refers to. */
  contextChip?: ReactNode;
}

/** Returns the company's name for the assistant. */
const selectName = ({ auth }: RootState): string =>
  (auth.conf.AskAiChatAccount as AskAiChatAccount | null | undefined)?.name || translator.__('ask_ai_title');

interface RailProps {
  opening: ThreadOpening;
  actions: ThreadActions;
  onCollapse: () => void;
}

/**
 * `busy` is taken out because the rail has another name for it. The other actions are passed on as
 * they are, so a missing handler stays missing.
 */
function Rail({ opening, actions: { busy, ...actions }, onCollapse }: RailProps) {
  const dispatch = useDispatch<AppDispatch>();
  // The hooks inside the JSX are allowed because they run on each render and in the same order.
  // None of them may become conditional.
  return (
    <AskAiThreadRail
      {...actions}
      threadActionsBusy={busy}
      view={useSelector(selectAskAiView)}
      savedEnabled={useSelector(({ askAi }: RootState) => askAi.savedAnswers.enabled)}
      title={useSelector(selectName)}
      threads={useSelector(selectAskAiThreads)}
      activeThreadId={useSelector(selectAskAiConversationId)}
      openingThreadId={opening.openingThreadId}
      links={useSelector(selectAskAiLinks)}
      onNewChat={() => void dispatch(startNewAskAiChatAsync())}
      onSelectThread={(id) => void opening.openAskAiThread(id)}
      onSelect={opening.setView}
      onOpenWeb={(page) => void dispatch(openAskAiWebPage(page))}
      onCollapse={onCollapse}
    />
  );
}

export function AskAiPanel({ docked = false, onExpand, onClose, contextChip }: AskAiPanelProps) {
  const { kind } = useSelector(selectAskAiView);
  const canManage = useSelector(({ askAi }: RootState) => askAi.canManageThreads);
  const [isRailShown, setRailShown] = useState(true);
  // Holds one dialog at a time, so setting another replaces it. Null means that none is open.
  const [dialog, setDialog] = useState<PanelDialog | null>(null);
  // A translation key and not the translated text.
  const [saveError, setSaveError] = useState('');
  // Null while another view replaces the conversation, hence the optional call in `onFind`.
  const chat = useRef<AskAiChatViewHandle>(null);
  const opening = useThreadOpening();
  const preferences = useThreadPreferences();
  usePanelLoading(docked);

  // Removes the old notice before saving, so that a second try that works leaves none behind. The
  // new value is the opposite of the pin state in the `thread` that was passed in.
  async function togglePin(thread: AskAiThread): Promise<void> {
    setSaveError('');
    if (!(await preferences.save(thread, { pinned: !thread.pinned }))) setSaveError('ask_ai_thread_save_failed');
  }
  // Without the permission, spreading `false` adds nothing, so rail and history get no handlers
  // for renaming and pinning. `busy` is true while any thread is being saved, not just the one the
  // user points at.
  const actions: ThreadActions = {
    busy: preferences.savingThreadId !== null,
    ...(canManage && {
      onRename: (thread) => setDialog({ kind: 'rename', thread }),
      onPin: (thread) => void togglePin(thread),
    }),
  };
  // React leaves out an attribute that is undefined, so `data-docked` exists only when docked. The
  // `key` on the body mounts a new one for each kind of view. Without it, an error caught in one
  // view could remain on screen after the user opens another.
  return (
    <div
      className={styles.panel}
      data-composer="askAiQuestion"
      data-testid="ask-ai-panel"
      data-docked={docked || undefined}
    >
      {!docked && isRailShown && <Rail opening={opening} actions={actions} onCollapse={() => setRailShown(false)} />}
      <section className={styles.main}>
        <AskAiPanelHeader
          docked={docked}
          isRailShown={isRailShown}
          onShowRail={() => setRailShown(true)}
          onFind={() => chat.current?.find()}
          onDialog={setDialog}
          onSelectView={opening.setView}
          onExpand={onExpand}
          onClose={onClose}
        />
        {saveError && <PanelAlert text={saveError} onClose={() => setSaveError('')} />}
        {kind === 'chat' ? (
          <AskAiChatView ref={chat} docked={docked} contextChip={contextChip} opening={opening} onDialog={setDialog} />
        ) : (
          <AskAiPanelBody key={kind} kind={kind} docked={docked} opening={opening} actions={actions} />
        )}
      </section>
      <AskAiPanelDialogs dialog={dialog} preferences={preferences} onClose={() => setDialog(null)} />
    </div>
  );
}
