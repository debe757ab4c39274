import { Button } from '@mantine/core';
import { driveItemActions } from '../panel/driveItemActions';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import type { DriveItem } from '../state/driveState';
import { DriveIcon } from '../text/DriveIcon';
import { driveText } from '../text/driveText';
import styles from './DriveDetailActions.module.css';
import { DriveRowMenu } from './DriveRowMenu';

/** Actions whose buttons show text. The other buttons only show an icon. */
const IN_WORDS = ['preview', 'restore'];

/** The actions for the item in the details pane. The most important ones are buttons, and the others are in a menu. */
export function DriveDetailActions({ model, item }: { model: DrivePanelModel; item: DriveItem }) {
  const [nearest = []] = driveItemActions(item, model.actionAccess);
  return (
    <div className={styles.actions}>
      {nearest.map(({ id, icon, disabled }) => {
        const label = driveText(id);
        const run = () => void model.act(item, id);
        return IN_WORDS.includes(id) ? (
          <Button key={id} size="xs" disabled={disabled || model.state.busy} onClick={run}>
            {label}
          </Button>
        ) : (
          <Button
            key={id}
            size="xs"
            variant="default"
            className={styles.icon}
            title={label}
            aria-label={label}
            disabled={disabled}
            onClick={run}
          >
            <DriveIcon name={icon} size={16} />
          </Button>
        );
      })}
      <DriveRowMenu model={model} item={item} />
    </div>
  );
}
