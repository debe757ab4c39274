import styles from './ComposerToolbar.module.css';

/** Used like an icon. */
export const GifMark = () => (
  <span className={styles.gif} aria-hidden="true">
    GIF
  </span>
);
