import { PasswordInput } from '@mantine/core';
import { type ComponentProps, useState } from 'react';
import { translator } from '../text/translator';
import styles from './controls.module.css';

/** A password field. The button that shows the password can also be reached with the keyboard. */
export function PasswordField(props: ComponentProps<typeof PasswordInput>) {
  const [isVisible, setVisible] = useState(false);
  return (
    <PasswordInput
      classNames={{ input: styles.password }}
      visible={isVisible}
      onVisibilityChange={setVisible}
      visibilityToggleButtonProps={{
        tabIndex: 0,
        'aria-label': translator.__('show_password'),
        'aria-pressed': isVisible,
      }}
      {...props}
    />
  );
}
