/*
 * Renders the path above the list, with buttons that end a search and reload the list.
 * `model.state` supplies the breadcrumbs and the location, and clicks go back to the model, so the
 * component keeps no state of its own. Normally the last breadcrumb is plain text marked as the
 * current page. During a search the query takes that role, and the breadcrumbs are all buttons
 * that lead out of the results.
 */
import controls from '../../foundation/controls/controls.module.css';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import type { DriveCrumb, DriveItem } from '../state/driveState';
import { driveText } from '../text/driveText';
import styles from './DrivePathBar.module.css';

/** Converts a breadcrumb to a folder. Details such as the owner are missing. */
const asFolder = (driveId: string, crumb: DriveCrumb & { id: string }): DriveItem => ({
  ...crumb,
  drive_id: driveId,
  kind: 'folder',
});

export function DrivePathBar({ model }: { model: DrivePanelModel }) {
  const { location, crumbs, loading } = model.state;
  const isSearch = location.kind === 'search';
  // A breadcrumb whose `id` is null opens the drive itself, the others a folder. Taking `id` out
  // and putting it back lets TypeScript see that it is a string, as `asFolder` requires.
  const open = ({ id, ...crumb }: DriveCrumb) =>
    id === null
      ? model.drive(location.driveId, crumb.name)
      : model.folder(asFolder(location.driveId, { id, ...crumb }));
  // With no page or an empty one, the count is 0 and the label stays "refresh", even while
  // loading.
  const isRefreshing = loading && (model.page?.items.length ?? 0) > 0;
  return (
    <div className={styles.bar}>
      <nav aria-label={driveText('path')}>
        <ol className={styles.path}>
          {crumbs.map((crumb, at) => (
            <li key={crumb.id ?? ''} data-long={crumb.name.length > 12 || undefined}>
              {at === crumbs.length - 1 && !isSearch ? (
                <span aria-current="page" title={crumb.name} dir="auto">
                  {crumb.name}
                </span>
              ) : (
                <button type="button" title={crumb.name} dir="auto" onClick={() => void open(crumb)}>
                  {crumb.name}
                </button>
              )}
            </li>
          ))}
          {isSearch && (
            <li>
              <span aria-current="page" title={location.query} dir="auto">
                {location.query}
              </span>
            </li>
          )}
        </ol>
      </nav>
      {isSearch && (
        <button type="button" className={controls.link} onClick={() => void model.clearSearch()}>
          {driveText('clear_search')}
        </button>
      )}
      {/* `aria-disabled` is used because a disabled button would lose the keyboard focus. */}
      <button
        type="button"
        className={styles.refresh}
        aria-disabled={loading}
        onClick={() => {
          // `aria-disabled` doesn't stop clicks, so this check has to.
          if (!loading) void model.refresh();
        }}
      >
        {driveText(isRefreshing ? 'refreshing' : 'refresh')}
      </button>
    </div>
  );
}
