/*
 * Fills the empty chat that a user has with themselves: a title, some hints on what to use it for,
 * and a button to learn more.
 */
import { Button } from '@mantine/core';
import { MessageCircle } from 'lucide-react';
import { Icon } from '../../../foundation/controls/Icon';
import { translator } from '../../../foundation/text/translator';
import styles from './notices.module.css';

/**
 * Text keys, shown in this order. They also serve as React keys, so none may occur twice.
 */
const HINTS = ['chat_self_empty_draft', 'chat_self_empty_forward', 'chat_self_empty_remind'];

export function NoteToSelfEmptyState({ onLearnMore }: { onLearnMore: () => void }) {
  return (
    <div className={styles.selfFace}>
      <Icon icon={MessageCircle} size={48} strokeWidth={1.25} className={styles.glyph} />
      <h2>{translator.__('chat_self_empty_title')}</h2>
      {HINTS.map((hint) => (
        <p key={hint}>{translator.__(hint)}</p>
      ))}
      <Button variant="subtle" onClick={onLearnMore}>
        {translator.__('learn_more')}
      </Button>
    </div>
  );
}
