/*
 * Lays out the share dialog for one recording: heading, tabs, error messages and the closing
 * button. `useRecordingShare` loads the data and supplies the actions, and its one result goes to
 * all three panes, so a change made in one tab shows in the others. Until the data has arrived, a
 * spinner or a retry message takes the place of the tabs. A user who can't edit the recording gets
 * the access pane alone.
 */
import { Alert, Badge, Button, Modal, Tabs } from '@mantine/core';
import type { ReactNode } from 'react';
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import { LoadFailure } from '../LoadFailure';
import { AccessPane } from './AccessPane';
import { PeoplePane } from './PeoplePane';
import type { LinkFormState } from './PublicLinkForm';
import { PublicLinksPane } from './PublicLinksPane';
import styles from './share.module.css';
import { isListedLink } from './shareLinkRules';
import { useRecordingShare } from './useRecordingShare';

/**
 * A list that failed to load has no length, so `count` falls back to 0 and the tab has no badge,
 * just as for an empty list.
 */
function TabLabel({ label, count = 0 }: { label: string; count?: number }) {
  return (
    <>
      {translator.__(label)}
      {count > 0 && (
        <Badge size="sm" variant="light" ml={6} my={-2}>
          {count}
        </Badge>
      )}
    </>
  );
}

interface RecorderShareViewProps {
  /**
   * Must stay the same while the component is mounted, because the data is loaded only on mount.
   * The parent's `key` ensures this.
   */
  recordingId: number;
  linkForm: LinkFormState;
  onNamed: (name: string) => void;
  onClose: () => void;
}

export function RecorderShareView({ recordingId, linkForm, onNamed, onClose }: RecorderShareViewProps) {
  const sharing = useRecordingShare(recordingId);
  const { detail, isBusy, error } = sharing;
  const recording = detail?.recording;
  // Filtered here so that the tab's badge and the list in the pane agree. Null stays null, which
  // the pane needs to tell a failed load from an empty list.
  const links = detail?.links?.filter(isListedLink) ?? null;

  const content = (): ReactNode => {
    // After a failed load this gives false, which React renders as nothing, so only the retry
    // message below remains.
    if (!detail) return isBusy && <Spinner label={translator.__('recorder_loading')} />;
    const access = <AccessPane detail={detail} sharing={sharing} />;
    // Only an explicit false hides the tabs; a missing `can_edit` counts as permission.
    // `useRecordingShare` makes the same test and doesn't load people or links in that case.
    if (detail.recording.can_edit === false) return access;
    return (
      // The People tab stays mounted. Otherwise, the name in its search field would be lost when the user looks at
      // another tab.
      <Tabs defaultValue="access" keepMounted={false} keepMountedMode="display-none">
        <Tabs.List>
          <Tabs.Tab value="access">
            <TabLabel label="recorder_share_tab_access" />
          </Tabs.Tab>
          <Tabs.Tab value="people">
            <TabLabel label="recorder_share_tab_people" count={detail.shares?.length} />
          </Tabs.Tab>
          <Tabs.Tab value="links">
            <TabLabel label="recorder_share_tab_links" count={links?.length} />
          </Tabs.Tab>
        </Tabs.List>
        <Tabs.Panel value="access" className={styles.pane}>
          {access}
        </Tabs.Panel>
        <Tabs.Panel value="people" keepMounted className={styles.pane}>
          <PeoplePane detail={detail} sharing={sharing} onNamed={onNamed} />
        </Tabs.Panel>
        <Tabs.Panel value="links" className={styles.pane}>
          <PublicLinksPane links={links} isEnabled={detail.publicLinksEnabled} sharing={sharing} linkForm={linkForm} />
        </Tabs.Panel>
      </Tabs>
    );
  };
  // With data loaded, an error appears as an alert and the tabs stay usable. Without data, it
  // becomes a message that offers to load again.
  return (
    <>
      <Modal.Header className={styles.header}>
        <div className={styles.heading}>
          <Modal.Title data-autofocus tabIndex={-1} className={styles.title}>
            {translator.__('recorder_share_title')}
          </Modal.Title>
          <p dir="auto" title={recording?.title}>
            {recording?.title}
          </p>
        </div>
        <Modal.CloseButton aria-label={translator.__('close_word')} />
      </Modal.Header>
      <Modal.Body className={styles.body}>
        {error && detail && (
          <Alert color="yellow" role="alert" mb="md">
            {translator.__(error)}
          </Alert>
        )}
        {error && !detail && <LoadFailure text={error} onRetry={sharing.reload} />}
        {content()}
      </Modal.Body>
      <footer className={styles.footer}>
        <Button onClick={onClose}>{translator.__('done_word')}</Button>
      </footer>
    </>
  );
}
