import styles from './ComposerToolbar.module.css';

/** The letters "GIF", used like an icon. */
export const GifMark = () => (
  <span className={styles.gif} aria-hidden="true">
    GIF
  </span>
);
