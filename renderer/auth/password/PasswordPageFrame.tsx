/*
 * Gives the password pages the same two-column layout and styles as the sign-in, with a back link
 * and a title above the form passed as `children`.
 */
import { BellRing, type LucideIcon, MessageCircle, ShieldCheck } from 'lucide-react';
import type { ReactNode } from 'react';
import { BackLink, StepHeading } from '../../discovery/steps/stepParts';
import { translator } from '../../foundation/text/translator';
import { BrandAside } from '../login/BrandAside';
import login from '../login/Login.module.css';

/**
 * Each key has a second text under the same name with 'Text' appended: 'LoginText1' is the title
 * and 'LoginText1Text' the description.
 */
const features: ReadonlyArray<{ icon: LucideIcon; key: string }> = [
  { icon: MessageCircle, key: 'LoginText1' },
  { icon: BellRing, key: 'LoginText2' },
  { icon: ShieldCheck, key: 'LoginText3' },
];

interface PasswordPageFrameProps {
  title: string;
  /**
   * Disables the back link, so that the user cannot leave during a request.
   */
  isBusy?: boolean;
  onBack: () => void;
  children: ReactNode;
}

export function PasswordPageFrame({ title, isBusy, onBack, children }: PasswordPageFrameProps) {
  return (
    <div className={login.page}>
      <BrandAside
        points={features.map(({ icon, key }) => ({
          icon,
          title: translator.__(key),
          text: translator.__(`${key}Text`),
        }))}
      />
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
