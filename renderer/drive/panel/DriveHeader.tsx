import { Button } from '@mantine/core';
import { useEffect, useRef } from 'react';
import { afterPaint } from '../../foundation/afterPaint';
import controls from '../../foundation/controls/controls.module.css';
import { hasLostFocus } from '../../foundation/controls/hasLostFocus';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { NavigationToggle } from '../../foundation/places/NavigationToggle';
import { DriveIcon } from '../text/DriveIcon';
import { driveText } from '../text/driveText';
import styles from './DriveHeader.module.css';
import type { DrivePanelModel } from './drivePanelModel';
import { driveTitle } from './driveTitle';

interface IconButtonProps {
  icon: string;
  label: string;
  disabled?: boolean;
  onClick: () => void;
}

/**
 * Uses `aria-disabled`, because a button with `disabled` would lose the keyboard focus, for example when the user has
 * gone back to the first folder.
 */
const IconButton = ({ icon, label, disabled, onClick }: IconButtonProps) => (
  <button
    type="button"
    className={`${controls.iconButton} ${styles.icon}`}
    title={label}
    aria-label={label}
    aria-disabled={disabled}
    onClick={disabled ? undefined : onClick}
  >
    <DriveIcon name={icon} />
  </button>
);

/** A button that shows only its icon when there is no room for the label. */
const ToolButton = ({ icon, label, disabled, isMain = false, onClick }: IconButtonProps & { isMain?: boolean }) => (
  <Button
    className={styles.tool}
    size="xs"
    variant={isMain ? 'filled' : 'default'}
    title={label}
    aria-label={label}
    disabled={disabled}
    leftSection={<DriveIcon name={icon} size={16} />}
    onClick={onClick}
  >
    {label}
  </Button>
);

/**
 * Moves the keyboard focus to the title if the clicked button has disappeared, for example "Find duplicates", or
 * if it is disabled because nothing is left to move to the trash.
 */
function useFocusOfTitle({ view, tidy, duplicates }: DrivePanelModel['state']) {
  const heading = useRef<HTMLHeadingElement>(null);
  const isMoving = tidy.applying || duplicates.trashing;
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for each new view
  useEffect(() => {
    if (isMoving) return undefined;
    // After a failure, the button is enabled again and has got the focus back by the next paint.
    return afterPaint(() => {
      if (hasLostFocus()) heading.current?.focus({ preventScroll: true });
    });
  }, [view, isMoving, tidy.mode, duplicates.mode]);
  return heading;
}

export function DriveHeader({ model }: { model: DrivePanelModel }) {
  const { state, online, navOpen, setNavOpen, canUpload, tidyOffered, duplicatesOffered } = model;
  const isLibrary = state.view === 'library';
  const title = driveTitle(state);
  const heading = useFocusOfTitle(state);
  return (
    <header className={styles.header}>
      {!navOpen && <NavigationToggle isShown={false} label={driveText('show_nav')} onToggle={() => setNavOpen(true)} />}
      <fieldset className={styles.history} aria-label={driveText('history')}>
        <IconButton
          icon="arrow-left"
          label={driveText(isLibrary ? 'back' : 'back_files')}
          disabled={isLibrary && state.past.length === 0}
          onClick={() => (isLibrary ? void model.history('back') : model.view('library'))}
        />
        {isLibrary && (
          <IconButton
            icon="arrow-right"
            label={driveText('forward')}
            disabled={state.future.length === 0}
            onClick={() => void model.history('forward')}
          />
        )}
      </fieldset>
      <h1 ref={heading} tabIndex={-1} className={styles.title} title={title} dir="auto">
        {title}
      </h1>
      {isLibrary && (
        <div className={styles.tools}>
          {tidyOffered && (
            <ToolButton
              icon="wand-magic-sparkles"
              label={driveText('tidy_up')}
              disabled={!online}
              onClick={() => void model.openTidy()}
            />
          )}
          {duplicatesOffered && (
            <ToolButton
              icon="clone"
              label={driveText('find_duplicates')}
              disabled={!online}
              onClick={() => void model.openDuplicates()}
            />
          )}
          {canUpload && (
            <ToolButton icon="folder-plus" label={driveText('new_folder')} onClick={() => model.dialog('newFolder')} />
          )}
          {canUpload && isDesktopBuild && (
            <>
              <ToolButton
                icon="folder-arrow-up"
                label={driveText('upload_folder')}
                onClick={() => void model.upload(true)}
              />
              <ToolButton
                isMain
                icon="cloud-arrow-up"
                label={driveText('upload')}
                onClick={() => void model.upload()}
              />
            </>
          )}
        </div>
      )}
    </header>
  );
}
