/** "Cancelar", or whatever else leaves without doing anything. In a dialog use `DialogCancel`. */
import { Button, type ButtonProps } from './button';

export const CancelButton = ({ children = 'Cancelar', ...rest }: Omit<ButtonProps, 'variant' | 'text' | 'outline'>) => (
  <Button {...rest} variant="neutral" text>
    {children}
  </Button>
);
