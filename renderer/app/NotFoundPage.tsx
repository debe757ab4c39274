/*
 * Answers routes that have no page, with a link to the sign-in page or, when signed in, to the
 * start.
 */
import styles from './NotFoundPage.module.css';

export function NotFoundPage({ isLoggedIn }: { isLoggedIn: boolean }) {
  if (!isLoggedIn) {
    return (
      <p className={styles.page}>
        <a href="#/login">Please click here to login</a>
      </p>
    );
  }
  return (
    <p className={styles.page}>
      Not Found
      <br />
      Goto <a href="#/">Home</a>
    </p>
  );
}
