/** A quiet button with an icon alone, as beside the entries of a list. */
import type { ReactNode } from 'react';
import { Button, type ButtonProps } from './button';

interface IconButtonProps extends Omit<ButtonProps, 'text' | 'size' | 'aria-label' | 'children'> {
  icon: ReactNode;
  /** Its accessible name, and its tooltip unless a shorter `title` says enough: "Editar" for "Editar a Ana Ruiz". */
  label: string;
}

export const IconButton = ({ label, title = label, ...rest }: IconButtonProps) => (
  <Button
    variant="neutral"
    text
    size="small"
    aria-label={label}
    // The reason has a tooltip of its own.
    title={rest.disabledReason ? undefined : title}
    {...rest}
  />
);
