import { BellRing, type LucideIcon, MessagesSquare, ShieldCheck } from 'lucide-react';
import type { ReactNode } from 'react';
import { BackLink, StepHeading } from '../../discovery/steps/stepParts';
import { AppLogoMark } from '../../foundation/controls/AppLogoMark';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import login from '../login/Login.module.css';

const features: ReadonlyArray<{ icon: LucideIcon; key: string }> = [
  { icon: MessagesSquare, key: 'LoginText1' },
  { icon: BellRing, key: 'LoginText2' },
  { icon: ShieldCheck, key: 'LoginText3' },
];

interface PasswordPageFrameProps {
  title: string;
  isBusy?: boolean;
  onBack: () => void;
  children: ReactNode;
}

export function PasswordPageFrame({ title, isBusy, onBack, children }: PasswordPageFrameProps) {
  return (
    <div className={login.page}>
      <aside className={login.brand}>
        <div className={login.name}>
          <AppLogoMark size={30} gradientId="password-page-logo" />
          Dadizi Desktop
        </div>
        <ul style={{ marginTop: 'var(--space-6)' }}>
          {features.map(({ icon, key }) => (
            <li key={key}>
              <Icon icon={icon} size={20} />
              <span>
                <strong>{translator.__(key)}</strong>
                {translator.__(`${key}Text`)}
              </span>
            </li>
          ))}
        </ul>
      </aside>
      <main className={login.main}>
        <div className={login.step}>
          <BackLink disabled={isBusy} onClick={onBack} />
          <StepHeading title={title} />
          {children}
        </div>
      </main>
    </div>
  );
}
