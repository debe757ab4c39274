/*
 * Lets the user type a query, choose between names and contents, and start or end a search. Text
 * and mode are local drafts that start from the model's location and are overwritten by it after
 * each navigation. Submitting passes the drafts to `model.search`. Enter in an empty field takes
 * another path and calls `model.clearSearch`, but only while search results are shown.
 */
import { Button } from '@mantine/core';
import { Search } from 'lucide-react';
import { type SubmitEvent, useEffect, useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { focusInputOnClick } from '../../foundation/controls/SearchField';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import { DRIVE_SEARCH_ID } from '../panel/useDriveWindowKeys';
import type { DriveSearchMode } from '../state/driveState';
import { driveText } from '../text/driveText';
import styles from './DriveSearchForm.module.css';

/**
 * Minimum length of the query without the spaces around it.
 */
const SHORTEST = 2;

/** Searches all files that the user can open, not only those in the current folder. */
export function DriveSearchForm({ model }: { model: DrivePanelModel }) {
  const { location, navigationRevision } = model.state;
  const [text, setText] = useState(location.query);
  const [mode, setMode] = useState<DriveSearchMode>(location.mode);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each navigation resets the form
  useEffect(() => {
    // The revision is a dependency because a navigation can leave query and mode unchanged.
    // Without it, text that was typed but never submitted would then stay in the field.
    setText(location.query);
    setMode(location.mode);
  }, [navigationRevision, location.query, location.mode]);
  // Spaces at the ends don't count: " a " has a trimmed length of 1 and can't be searched, "ab"
  // can. The text itself is passed on untrimmed.
  const canSearch = text.trim().length >= SHORTEST;
  const submit = (event: SubmitEvent) => {
    // Must run even if the text is too short. Otherwise, the browser would submit the form itself
    // and load a new page.
    event.preventDefault();
    if (canSearch) void model.search(text, mode);
  };
  return (
    <search className={styles.search}>
      <form className={styles.form} onSubmit={submit}>
        <div className={styles.field} {...focusInputOnClick}>
          <Icon icon={Search} size={16} />
          <input
            id={DRIVE_SEARCH_ID}
            type="search"
            dir="auto"
            autoComplete="off"
            spellCheck={false}
            aria-label={driveText('search')}
            aria-describedby="drive-search-scope"
            aria-keyshortcuts="Control+F Meta+F"
            placeholder={driveText('search_hint')}
            value={text}
            onChange={({ currentTarget }) => setText(currentTarget.value)}
            onKeyDown={({ key }) => {
              // The browser submits no form whose button is disabled.
              if (key === 'Enter' && text === '' && location.kind === 'search') void model.clearSearch();
            }}
          />
          <select
            aria-label={driveText('search_in')}
            value={mode}
            onChange={({ currentTarget }) => setMode(currentTarget.value as DriveSearchMode)}
          >
            <option value="names">{driveText('names')}</option>
            <option value="contents">{driveText('contents')}</option>
          </select>
        </div>
        <Button type="submit" size="xs" variant="default" disabled={!canSearch}>
          {driveText('search')}
        </Button>
      </form>
      <small id="drive-search-scope" className={styles.scope}>
        {driveText('search_scope')}
      </small>
    </search>
  );
}
