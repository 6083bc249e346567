/** Types or generates a password that somebody else will use. */
import { KeyRound } from 'lucide-react';
import { useState } from 'react';
import { MIN_PASSWORD_LENGTH } from '@/common/rules/people/password-length';
import { PasswordInput } from '@/common/session/password-input';
import { Button } from '@/common/ui/controls/button';
import { generateTempPassword } from '@/features/people/users/public/temp-password';

/**
 * Exported so that the form around the input reports the same minimum that the placeholder
 * announces.
 */
export const TOO_SHORT = `Debe tener al menos ${MIN_PASSWORD_LENGTH} caracteres`;

interface NewPasswordInputProps {
  value: string;
  onChange: (password: string) => void;
  disabled?: boolean | undefined;
}

/**
 * The password itself lives in the parent. This component only remembers how often one was
 * generated.
 */
export function NewPasswordInput({ value, onChange, disabled }: NewPasswordInputProps) {
  // Serves as the key of the input, so each generated password mounts a new one that starts shown:
  // 0 is the hidden first input, 1 the one after the first click. Somebody who hid the text sees
  // it again after the next click.
  const [generated, setGenerated] = useState(0);
  const label = 'Generar una contraseña segura';
  return (
    <div className="flex gap-2">
      <div className="flex-1">
        {/* A generated one shows, to be read out. */}
        <PasswordInput
          key={generated}
          startsShown={generated > 0}
          autoComplete="new-password"
          placeholder={`Mínimo ${MIN_PASSWORD_LENGTH} caracteres`}
          value={value}
          disabled={disabled}
          onChange={({ target }) => onChange(target.value)}
        />
      </div>
      <Button
        variant="neutral"
        title={label}
        aria-label={label}
        disabled={disabled}
        className="h-10"
        icon={<KeyRound aria-hidden />}
        onClick={() => {
          onChange(generateTempPassword());
          // The remount loses no text, because the value comes from the parent.
          setGenerated(generated + 1);
        }}
      />
    </div>
  );
}
