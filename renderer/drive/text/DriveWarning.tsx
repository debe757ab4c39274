/*
 * Shows its children in a yellow box with a warning icon; the alert role lets screen readers
 * announce it.
 */
import { Alert } from '@mantine/core';
import { TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import styles from './DriveWarning.module.css';

export const DriveWarning = ({ children }: { children: ReactNode }) => (
  <Alert color="yellow" role="alert" p="sm" icon={<Icon icon={TriangleAlert} size={16} />} classNames={styles}>
    {children}
  </Alert>
);
