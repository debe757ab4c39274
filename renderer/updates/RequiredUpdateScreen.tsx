import { Button } from '@mantine/core';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch } from '../foundation/store/store';
import { selectRequiredUpdate } from './requiredUpdateView';
import { requestUpdateAllow, requestUpdateDownload, requestUpdateRestart } from './updateActions';
import { selectUpdateStatus } from './updateSelectors';
import styles from './updates.module.css';

const operations = { restart: requestUpdateRestart, allow: requestUpdateAllow, download: requestUpdateDownload };

/** Shown instead of the whole app when an update is required and the user can download or install it now. */
export function RequiredUpdateScreen() {
  const dispatch = useDispatch<AppDispatch>();
  const view = useSelector(selectRequiredUpdate);
  const isRestarting = useSelector(selectUpdateStatus)?.isRestarting;
  if (view?.stage !== 'block' || !view.action) return null;
  const { title, detail, action } = view;
  return (
    <main className={styles.required}>
      <div role="alertdialog" aria-labelledby="required-update-title" aria-describedby="required-update-detail">
        <h1 id="required-update-title">{title}</h1>
        <p id="required-update-detail" className={styles.muted}>
          {detail}
        </p>
        {/* The button loses the keyboard focus while the app restarts. If the restart fails, the changed `key` creates a new button, which gets the focus. */}
        <Button
          key={`${action.kind} ${Boolean(isRestarting)}`}
          size="lg"
          autoFocus
          loading={isRestarting}
          onClick={() => dispatch(operations[action.kind]())}
        >
          {action.label}
        </Button>
      </div>
    </main>
  );
}
