/*
 * Renders the result screen of a drive tool: a heading, one row per file that was left out, and a
 * footer with the buttons. It keeps no state itself. The rows go to `DriveToolRows`, which calls
 * `draw` only for the portion it currently shows.
 */
import { Button } from '@mantine/core';
import { DriveIcon } from '../text/DriveIcon';
import { driveText } from '../text/driveText';
import { fileNameIcon } from '../text/fileNameIcon';
import { DriveToolRows } from './DriveToolRows';
import tool from './tool.module.css';

interface LeftFile {
  /**
   * Used as the React key of the row, so it must be unique within `rows`.
   */
  id: string;
  /**
   * Null if the name isn't known: the row then shows a generic text and gets no tooltip.
   */
  name: string | null;
  why: string;
}

export interface DriveToolResultProps {
  label: string;
  testId: string;
  heading: string;
  rows: LeftFile[];
  canUndo: boolean;
  undoing: boolean;
  online: boolean;
  onUndo: () => void;
  onDone: () => void;
}

/** Lists the files that the tidy-up or duplicates tool has skipped, and why. */
export function DriveToolResult(props: DriveToolResultProps) {
  // `canUndo` decides whether Undo exists at all, whereas `undoing` and a lost connection only
  // disable it. Done stays enabled in both cases.
  const { label, testId, heading, rows, canUndo, undoing, online, onUndo, onDone } = props;
  return (
    <section className={tool.tool} aria-label={label} data-testid={testId}>
      <div className={tool.body}>
        <h2>{heading}</h2>
        <DriveToolRows
          className={tool.box}
          rows={rows}
          draw={({ id, name, why }) => (
            <li key={id} className={tool.row}>
              <DriveIcon name={fileNameIcon(name)} />
              <div className={tool.about}>
                <span className={tool.name} title={name ?? undefined} dir="auto">
                  {name ?? driveText('tidy_file')}
                </span>
                <small>{why}</small>
              </div>
            </li>
          )}
        />
      </div>
      <footer className={tool.footer}>
        {canUndo && (
          <Button variant="default" disabled={undoing || !online} onClick={onUndo}>
            {driveText('undo')}
          </Button>
        )}
        <Button onClick={onDone}>{driveText('tidy_done')}</Button>
      </footer>
    </section>
  );
}
