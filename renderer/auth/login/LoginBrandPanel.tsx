/*
 * Lays out the sign-in page: the brand column with translated benefits on one side, the current
 * step and the `LoginHeader` buttons below it on the other.
 */
import { BellRing, LayoutGrid, type LucideIcon, PlugZap } from 'lucide-react';
import type { ReactNode, Ref } from 'react';
import { translator } from '../../foundation/text/translator';
import { BrandAside } from './BrandAside';
import styles from './Login.module.css';
import { LoginHeader } from './LoginHeader';

/**
 * Each key is a prefix for two texts: 'login_benefit_notify' is looked up as
 * 'login_benefit_notify_title' and 'login_benefit_notify_text'. The lookup happens during
 * rendering, not when this module is loaded.
 */
const benefits: ReadonlyArray<{ icon: LucideIcon; key: string }> = [
  { icon: LayoutGrid, key: 'login_benefit_one_place' },
  { icon: PlugZap, key: 'login_benefit_signed_in' },
  { icon: BellRing, key: 'login_benefit_notify' },
];

interface LoginBrandPanelProps {
  children: ReactNode;
  /** The element that contains the current step of the sign-in. */
  ref: Ref<HTMLDivElement>;
}

/** The frame around every step of the sign-in. */
export function LoginBrandPanel({ children, ref }: LoginBrandPanelProps) {
  return (
    <div className={styles.page}>
      <BrandAside
        headline={translator.__('login_brand_headline')}
        points={benefits.map(({ icon, key }) => ({
          icon,
          title: translator.__(`${key}_title`),
          text: translator.__(`${key}_text`),
        }))}
      />
      <main className={styles.main}>
        <div ref={ref} className={styles.step}>
          {children}
        </div>
        <LoginHeader />
      </main>
    </div>
  );
}
