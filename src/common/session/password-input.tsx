/** A password field whose text can be shown. */
import { Eye, EyeOff } from 'lucide-react';
import { type ComponentProps, useState } from 'react';
import { Input } from '../ui/fields/input';

/** Tells the browser whose password a form asks for that has no field for the e-mail. */
export const PasswordOwner = ({ email }: { email: string | null | undefined }) => (
  <input type="text" hidden readOnly autoComplete="username" value={email ?? ''} />
);

interface PasswordInputProps extends Omit<ComponentProps<typeof Input>, 'type' | 'error' | 'onClear'> {
  startsShown?: boolean;
}

export function PasswordInput({ startsShown = false, ...props }: PasswordInputProps) {
  const [isShown, setShown] = useState(startsShown);
  const Icon = isShown ? EyeOff : Eye;
  return (
    <div className="relative">
      <Input {...props} type={isShown ? 'text' : 'password'} className="pr-10" />
      <button
        type="button"
        disabled={props.disabled}
        aria-label={isShown ? 'Ocultar contraseña' : 'Mostrar contraseña'}
        onClick={() => setShown(!isShown)}
        className="absolute top-1 right-1 flex size-8 items-center justify-center rounded-sm text-secondary hover:bg-hovered hover:text-main disabled:opacity-55"
      >
        <Icon aria-hidden className="size-4" />
      </button>
    </div>
  );
}
