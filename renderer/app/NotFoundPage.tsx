import { Link } from 'react-router';
import styles from './NotFoundPage.module.css';

export function NotFoundPage({ isLoggedIn }: { isLoggedIn: boolean }) {
  if (!isLoggedIn) {
    return (
      <p className={styles.page}>
        <Link to="/login">Please click here to login</Link>
      </p>
    );
  }
  return (
    <p className={styles.page}>
      Not Found
      <br />
      Goto <Link to="/">Home</Link>
    </p>
  );
}
