/*
 * Renders the brand column with the logo, an optional headline and a list of points, using only
 * its props.
 */
import type { LucideIcon } from 'lucide-react';
import { AppLogoMark } from '../../foundation/controls/AppLogoMark';
import { Icon } from '../../foundation/controls/Icon';
import styles from './Login.module.css';

interface BrandAsideProps {
  headline?: string;
  /**
   * The title is also the React key of its list item, so the titles within one list must differ.
   */
  points: ReadonlyArray<{ icon: LucideIcon; title: string; text: string }>;
}

export const BrandAside = ({ headline, points }: BrandAsideProps) => (
  <aside className={styles.brand}>
    <div className={styles.name}>
      <AppLogoMark size={30} gradientId="login_zedav_gradient" />
      Dadizi Desktop
    </div>
    {headline && <h1>{headline}</h1>}
    <ul>
      {points.map(({ icon, title, text }) => (
        <li key={title}>
          <Icon icon={icon} size={20} />
          <span>
            <strong>{title}</strong>
            {text}
          </span>
        </li>
      ))}
    </ul>
  </aside>
);
