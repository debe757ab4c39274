import { Button } from '@mantine/core';
import type { ReactNode } from 'react';
import { translator } from '../../foundation/text/translator';
import dialogStyles from '../dialogs/ChannelDialog.module.css';
import styles from './MemberImport.module.css';

interface ImportFooterProps {
  /** True in a dialog, where the footer stays visible while the content scrolls. */
  isModal: boolean;
  /** Describes the result, for example "A channel with 2 people and you." */
  outcome?: string;
  onBack: () => void;
  children?: ReactNode;
}

export function ImportFooter({ isModal, outcome, onBack, children }: ImportFooterProps) {
  return (
    <div className={isModal ? dialogStyles.buttons : styles.buttons}>
      {outcome && (
        <p className={styles.outcome} role="status">
          {outcome}
        </p>
      )}
      <Button variant="default" onClick={onBack}>
        {translator.__('chat_import_back')}
      </Button>
      {children}
    </div>
  );
}
