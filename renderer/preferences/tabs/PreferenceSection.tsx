import type { ReactNode } from 'react';
import { translator } from '../../foundation/text/translator';
import styles from '../preferences.module.css';

export const PreferenceSection = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className={styles.section}>
    <h3>{translator.__(title)}</h3>
    <div className={styles.content}>{children}</div>
  </section>
);
