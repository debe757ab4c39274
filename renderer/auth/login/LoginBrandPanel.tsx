import { BellRing, LayoutGrid, type LucideIcon, PlugZap } from 'lucide-react';
import type { ReactNode, Ref } from 'react';
import { AppLogoMark } from '../../foundation/controls/AppLogoMark';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import styles from './Login.module.css';
import { LoginHeader } from './LoginHeader';

const benefits: ReadonlyArray<{ icon: LucideIcon; key: string }> = [
  { icon: LayoutGrid, key: 'login_benefit_one_place' },
  { icon: PlugZap, key: 'login_benefit_signed_in' },
  { icon: BellRing, key: 'login_benefit_notify' },
];

interface LoginBrandPanelProps {
  children: ReactNode;
  /** The step. */
  ref: Ref<HTMLDivElement>;
}

/** The frame around every step of signing in. */
export function LoginBrandPanel({ children, ref }: LoginBrandPanelProps) {
  return (
    <div className={styles.page}>
      <aside className={styles.brand}>
        <div className={styles.name}>
          <AppLogoMark size={30} gradientId="login_zedav_gradient" />
          Dadizi Desktop
        </div>
        <h1>{translator.__('login_brand_headline')}</h1>
        <ul>
          {benefits.map(({ icon, key }) => (
            <li key={key}>
              <Icon icon={icon} size={20} />
              <span>
                <strong>{translator.__(`${key}_title`)}</strong>
                {translator.__(`${key}_text`)}
              </span>
            </li>
          ))}
        </ul>
      </aside>
      <main className={styles.main}>
        <div ref={ref} className={styles.step}>
          {children}
        </div>
        <LoginHeader />
      </main>
    </div>
  );
}
