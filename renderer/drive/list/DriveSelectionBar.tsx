/*
 * Shows how many items are selected and a button that downloads them. The selected ids are matched
 * against the items of the current page, so ids without an item there are ignored. From the
 * matches, the component derives whether the bar appears, whether the button is enabled and which
 * items are requested.
 */
import { Button } from '@mantine/core';
import { useMemo } from 'react';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { translateFormat } from '../../foundation/text/translateFormat';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import { isScanBlocked } from '../state/driveRules';
import type { DriveItem } from '../state/driveState';
import { DriveIcon } from '../text/DriveIcon';
import { driveText } from '../text/driveText';
import styles from './DriveSelectionBar.module.css';

/**
 * One shared array, so that `useMemo` sees the same dependency in each render while there is no
 * page.
 */
const noItems: DriveItem[] = [];

/** Lets the user download several selected items at once, or a single folder as a zip. */
export function DriveSelectionBar({ model }: { model: DrivePanelModel }) {
  const { state, page, online, zipEnabled } = model;
  const { selected } = state;
  const items = page?.items ?? noItems;
  const chosen = useMemo(() => {
    if (selected.length === 0) return noItems;
    const ids = new Set(selected);
    return items.filter(({ id }) => ids.has(id));
  }, [items, selected]);
  const [first] = chosen;
  const isFolder = first?.kind === 'folder' && !first.deleted_at;
  // Stays below `useMemo`, because hooks must not be skipped by an early return.
  if (!isDesktopBuild) return null;
  // One file shows no bar, one folder only if zips are enabled, and two items of any kind always
  // do.
  if (chosen.length < 2 && !(zipEnabled && isFolder)) return null;

  const canDownload = (item: DriveItem) =>
    !item.deleted_at && (item.kind === 'folder' ? zipEnabled : item.can_download !== false && !isScanBlocked(item));
  // Decides whether the button is enabled. Even with zips, at least one item must be downloadable
  // by itself.
  const downloadable = chosen.filter(canDownload);
  // A zip request includes files that can't be downloaded. The server leaves them out, and returns the reasons for the
  // user.
  const wanted = zipEnabled ? chosen.filter(({ deleted_at }) => !deleted_at) : downloadable;
  return (
    <div className={styles.bar} role="status">
      <strong>{translateFormat('drive_selected_count', { count: chosen.length })}</strong>
      <Button
        size="xs"
        disabled={!online || downloadable.length === 0}
        leftSection={<DriveIcon name="arrow-down-to-line" size={16} />}
        onClick={() => void model.download(wanted)}
      >
        {driveText('download')}
      </Button>
    </div>
  );
}
