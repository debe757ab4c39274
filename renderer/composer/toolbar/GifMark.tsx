import styles from './ComposerToolbar.module.css';

/** Stands in place of an icon. */
export const GifMark = () => (
  <span className={styles.gif} aria-hidden="true">
    GIF
  </span>
);
