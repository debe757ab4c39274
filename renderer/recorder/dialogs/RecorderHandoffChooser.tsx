/*
 * Lists the kinds of use that are both offered in `handoffs` and known to the app, and passes the
 * chosen one to `onPick`. It neither opens the website nor closes itself: the parent does both.
 * The first entry gets the keyboard focus, and the others have no `data-autofocus` attribute at
 * all, because React would write false into the page as text and the attribute would still be
 * found.
 */
import { Button } from '@mantine/core';
import {
  BookOpenText,
  Bug,
  Dumbbell,
  ExternalLink,
  FileText,
  GraduationCap,
  type LucideIcon,
  Ticket,
} from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { translator } from '../../foundation/text/translator';
import { knownHandoffKinds, recorderHandoffLabelKeys } from '../recorderLabels';
import styles from './dialogs.module.css';

interface RecorderHandoffChooserProps {
  isOpen: boolean;
  title: string;
  handoffs: readonly string[];
  onPick: (kind: string) => void;
  onClose: () => void;
}

/**
 * Needs an entry for each kind that `knownHandoffKinds` can return. The cast at the place of use
 * hides a missing one from the type checker.
 */
const icons: Readonly<Record<string, LucideIcon>> = {
  training: GraduationCap,
  sop: FileText,
  library: BookOpenText,
  ticket: Ticket,
  bug: Bug,
  practice: Dumbbell,
};

/** Lets the user choose what to use a recording for, such as a training. The choice opens the company's website. */
export function RecorderHandoffChooser({ isOpen, title, handoffs, onPick, onClose }: RecorderHandoffChooserProps) {
  // Used twice: as the tooltip of the symbol in each row, and as visible text below the list.
  const outside = translator.__('recorder_opens_in_browser');
  return (
    <Dialog opened={isOpen} size="sm" title={translator.__('recorder_use_recording')} onClose={onClose}>
      <p className={styles.subject} dir="auto" title={title}>
        {title}
      </p>
      <ul className={styles.kinds}>
        {knownHandoffKinds(handoffs).map((kind, place) => (
          <li key={kind}>
            <button type="button" data-autofocus={place === 0 || undefined} onClick={() => onPick(kind)}>
              <Icon icon={icons[kind] as LucideIcon} />
              <span>
                {translator.__(recorderHandoffLabelKeys[kind] as string)}
                <small>{translator.__(`${recorderHandoffLabelKeys[kind]}_hint`)}</small>
              </span>
              <span title={outside}>
                <Icon icon={ExternalLink} size={14} />
              </span>
            </button>
          </li>
        ))}
      </ul>
      <footer className={styles.footer}>
        <span className={styles.hint}>{outside}</span>
        <Button variant="default" onClick={onClose}>
          {translator.__('cancel_word')}
        </Button>
      </footer>
    </Dialog>
  );
}
