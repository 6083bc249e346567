/** A password to hand over: generated, but it may be typed. */
import { Button } from '@/common/ui/controls/button';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { generateTemporaryPassword } from './portal-passwords';

/**
 * The parent holds the password; the field keeps no copy.
 */
interface TemporaryPasswordFieldProps {
  value: string;
  /**
   * Called for each keystroke and for each generated password, with the text untrimmed.
   */
  onChange: (password: string) => void;
  hint?: string;
}

/**
 * The password is shown in plain characters, since it has to be read out. Only the upper limit of
 * 100 is set here; the dialog checks the minimum before sending.
 */
export const TemporaryPasswordField = ({ value, onChange, hint }: TemporaryPasswordFieldProps) => (
  <Field label="Contraseña temporal" mark="required" hint={hint} className="col-span-2">
    <div className="flex gap-2">
      <Input
        autoComplete="off"
        spellCheck={false}
        maxLength={100}
        className="font-mono"
        value={value}
        onChange={({ target }) => onChange(target.value)}
      />
      <Button variant="neutral" className="h-10" onClick={() => onChange(generateTemporaryPassword())}>
        Generar otra
      </Button>
    </div>
  </Field>
);
