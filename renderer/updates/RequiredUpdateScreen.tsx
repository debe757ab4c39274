import { Button } from '@mantine/core';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch } from '../foundation/store/store';
import { selectRequiredUpdate } from './requiredUpdateView';
import { requestUpdateAllow, requestUpdateDownload, requestUpdateRestart } from './updateActions';
import styles from './updates.module.css';

const operations = { restart: requestUpdateRestart, allow: requestUpdateAllow, download: requestUpdateDownload };

/** Stands in for the window while the servers no longer accept this version. */
export function RequiredUpdateScreen() {
  const dispatch = useDispatch<AppDispatch>();
  const view = useSelector(selectRequiredUpdate);
  if (view?.stage !== 'block' || !view.action) return null;
  const { title, detail, action } = view;
  return (
    <main className={styles.required}>
      <div role="alertdialog" aria-labelledby="required-update-title" aria-describedby="required-update-detail">
        <h1 id="required-update-title">{title}</h1>
        <p id="required-update-detail" className={styles.muted}>
          {detail}
        </p>
        <Button key={action.kind} size="lg" autoFocus onClick={() => dispatch(operations[action.kind]())}>
          {action.label}
        </Button>
      </div>
    </main>
  );
}
