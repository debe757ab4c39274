/*
 * Draws the top bar of a thread panel: the way back to Ask AI, the title with the channel's name,
 * the follow button, the Ask AI tools and the close button. It keeps no state of its own. What it
 * shows comes from the panel, and clicks dispatch actions that change the store, from which a new
 * panel then comes down.
 */
import { Button } from '@mantine/core';
import { Check, Plus, X } from 'lucide-react';
import { useDispatch } from 'react-redux';
import { channelLabel } from '../chats/wording/threadLabels';
import controls from '../foundation/controls/controls.module.css';
import { Icon } from '../foundation/controls/Icon';
import type { AppDispatch } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import { closeThreadPanel } from './openThreadPanel';
import { ThreadAskAiTools, ThreadBackToAskAi } from './ThreadAskAiTools';
import styles from './ThreadPanel.module.css';
import type { ThreadPanel } from './threadsSlice';
import { toggleThreadFollowAsync } from './toggleThreadFollowAsync';

/**
 * The follow button appears once the panel's status is 'ready', and is disabled while followBusy
 * is set, so a second click can't start another change meanwhile. Closing is possible in any
 * status.
 */
export function ThreadHead({ panel, channelName }: { panel: ThreadPanel; channelName: string }) {
  const dispatch = useDispatch<AppDispatch>();
  // Used as the visible text and as its title, so a name that is cut off can still be read in
  // full.
  const channel = channelLabel(channelName);
  // Names the present state when the user follows the thread, and the possible action when not.
  // The icon switches with it, between a check mark and a plus.
  const follow = translator.__(panel.following ? 'chat_following' : 'chat_follow');
  const close = translator.__('close_word');
  return (
    <header className={styles.head}>
      <ThreadBackToAskAi />
      <h2>
        {translator.__('chat_thread')}
        <small title={channel} data-testid="thread-panel-channel">
          <bdi>{channel}</bdi>
        </small>
      </h2>
      {panel.status === 'ready' && (
        <Button
          size="compact-sm"
          variant={panel.following ? 'subtle' : 'default'}
          className={styles.follow}
          title={follow}
          leftSection={<Icon icon={panel.following ? Check : Plus} size={14} />}
          disabled={panel.followBusy}
          data-testid="thread-follow"
          onClick={() => dispatch(toggleThreadFollowAsync())}
        >
          <span className={styles.followWord}>{follow}</span>
        </Button>
      )}
      <ThreadAskAiTools panel={panel} />
      <button
        type="button"
        className={controls.iconButton}
        title={close}
        data-testid="thread-panel-close"
        onClick={() => dispatch(closeThreadPanel())}
      >
        <Icon icon={X} />
      </button>
    </header>
  );
}
