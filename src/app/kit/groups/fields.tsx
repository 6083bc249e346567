/** Text fields, pickers and choices. */
import { useState } from 'react';
import { TimePicker } from '@/common/ui/dates/time-picker';
import { BAD_DAY_TEXT } from '@/common/ui/fields/bad-text';
import { Checkbox } from '@/common/ui/fields/checkbox';
import { ColorInput } from '@/common/ui/fields/color-input';
import { Combobox } from '@/common/ui/fields/combobox';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { LabeledSwitch } from '@/common/ui/fields/labeled-switch';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { MultiSelect } from '@/common/ui/fields/multi-select';
import type { MultiSelectOption } from '@/common/ui/fields/multi-select-options';
import { NumberInput } from '@/common/ui/fields/number-input';
import { PARTIAL_DAY, PartialDayInput } from '@/common/ui/fields/partial-day-input';
import { PhoneInput } from '@/common/ui/fields/phone-input';
import { RadioGroup, RadioItem } from '@/common/ui/fields/radio-group';
import { SelectField, SelectGroup, SelectItem } from '@/common/ui/fields/select-field';
import { Slider } from '@/common/ui/fields/slider';
import { Switch } from '@/common/ui/fields/switch';
import { Textarea } from '@/common/ui/fields/textarea';
import { Row, Section, type KitGroup } from '../section';

/**
 * State and selection work with value, while label and hint are display text. The last coach is
 * disabled and has no hint, which shows that both properties are optional per option.
 */
const COACHES = [
  { value: 'a', label: 'Andrés Peña', hint: 'Natación' },
  { value: 'b', label: 'Lucía Ibáñez', hint: 'Yoga' },
  { value: 'c', label: 'Óscar Núñez', hint: 'Fuerza' },
  { value: 'd', label: 'Renata Cruz', disabled: true },
];
/**
 * Value and label are the same word, so Lunes becomes an option with value Lunes and label Lunes,
 * and each word has to be unique in the list. The order matters too, because Fields preselects the
 * first two.
 */
const DAYS: MultiSelectOption[] = ['Lunes', 'Martes', 'Miércoles', 'Jueves', 'Viernes'].map((label) => ({
  value: label,
  label,
}));
/**
 * Controlled and uncontrolled controls are mixed on purpose of display: the first checkbox and the
 * switches are given no state from here, the second follows some, and the third is pinned to
 * indeterminate with no handler. The error on the privacy checkbox is a fixed text, so ticking the
 * box does not remove it.
 */
function Choices() {
  const [some, setSome] = useState(true);
  // Has to equal the value of one of the radio items, a or b; any other string would match neither
  // card. Starting at a preselects «Igual que la sucursal».
  const [plan, setPlan] = useState('a');
  return (
    <Section title="Elegir">
      <Row>
        <Checkbox aria-label="a" />
        <Checkbox aria-label="b" checked={some} onCheckedChange={setSome} />
        <Checkbox aria-label="c" checked="indeterminate" />
        <Checkbox aria-label="d" checked disabled />
        <span className="w-3" />
        <Switch aria-label="e" />
        <Switch aria-label="f" defaultChecked />
        <Switch aria-label="g" defaultChecked disabled />
      </Row>
      <LabeledSwitch label="Plan activo" help="Disponible para nuevos socios" defaultChecked />
      <LabeledCheckbox label="Acepta el reglamento" />
      <LabeledCheckbox label="Acepta el aviso de privacidad" error="Es necesario para registrarlo" />
      <RadioGroup aria-label="Impuesto" value={plan} onValueChange={setPlan}>
        <RadioItem card value="a" description="Recomendado. Sigue a la sucursal si cambia.">
          Igual que la sucursal
        </RadioItem>
        <RadioItem card value="b" description="Este producto tiene su propia tasa.">
          Propio
        </RadioItem>
      </RadioGroup>
    </Section>
  );
}

/**
 * Each controlled field has its own state, so editing one leaves the others as they are. Nombre,
 * Apellidos and Plan get no value from here, and the error under Apellidos is a constant that
 * stays whatever is typed.
 */
function Fields() {
  // Kept as a string of bare digits, not a number, so a leading zero would survive.
  const [phone, setPhone] = useState('5536098515');
  // The type separates null, no amount at all, from 0, which is a real price.
  const [price, setPrice] = useState<number | null>(123450);
  // Starts at null instead of 0 because the field sets a minimum of 1, and the placeholder «Sin
  // límite» gives the meaning of having no number.
  const [months, setMonths] = useState<number | null>(null);
  // Holds the value of an entry in COACHES, not its label: b stands for Lucía Ibáñez.
  const [coach, setCoach] = useState('b');
  // The slice gives Lunes and Martes in a new array, so DAYS itself stays whole as the list of
  // options. Complete options are stored, not just their values, because the field is creatable
  // and a new entry would have no match in DAYS to take a label from.
  const [days, setDays] = useState<readonly MultiSelectOption[]>(DAYS.slice(0, 2));
  // A date input exchanges its value as year-month-day text, whatever order the browser displays,
  // so the state must keep that form.
  const [start, setStart] = useState('2026-12-26');
  // Besides an empty string or a day, this can hold the marker PARTIAL_DAY. The Field compares
  // against it: on a match the error is BAD_DAY_TEXT, otherwise the expression is false and there
  // is no message.
  const [expiry, setExpiry] = useState('');
  const [time, setTime] = useState('09:30');
  const [color, setColor] = useState('#2563eb');
  // Starts with text so that the search field is seen filled. Typing just replaces this string; no
  // list is filtered by it.
  const [search, setSearch] = useState('núñez');
  // Feeds both the slider and its label, so 10 reads «Avisar con 10 días» and the label follows
  // the thumb. It has to stay within the slider's 3 to 15. Inside endTextOf, days is the number
  // passed in and hides the state of the same name.
  const [notice, setNotice] = useState(10);
  return (
    <Section title="Campos">
      <div className="grid grid-cols-2 gap-x-4 gap-y-1.5">
        <Field label="Nombre" hint="Como en su identificación">
          <Input placeholder="María José" />
        </Field>
        <Field label="Apellidos" error="Escribe al menos un apellido">
          <Input />
        </Field>
        <Field label="Teléfono al que se le avisa cuando su membresía está por vencer o cambia su horario" optional>
          <PhoneInput value={phone} onChange={setPhone} />
        </Field>
        <Field label="Precio" mark="required">
          <MoneyInput value={price} onChange={setPrice} />
        </Field>
        <Field label="Meses">
          <NumberInput value={months} onChange={setMonths} min={1} placeholder="Sin límite" />
        </Field>
        <Field label="Plan" optional>
          <SelectField placeholder="Elige una opción">
            <SelectGroup label="Por tiempo">
              <SelectItem value="m">Mensual</SelectItem>
              <SelectItem value="a">Anual</SelectItem>
            </SelectGroup>
            <SelectGroup label="Por horario">
              <SelectItem value="t">Matutino</SelectItem>
            </SelectGroup>
          </SelectField>
        </Field>
        <Field label="Empieza el">
          <Input type="date" value={start} onChange={(event) => setStart(event.target.value)} />
        </Field>
        <Field label="Instructor">
          <Combobox options={COACHES} value={coach} onChange={setCoach} />
        </Field>
        <Field label="Hora">
          <TimePicker value={time} onChange={setTime} />
        </Field>
        <Field label="Color">
          <ColorInput value={color} onChange={setColor} />
        </Field>
        <Field label="Días" className="col-span-2">
          <MultiSelect options={DAYS} value={days} onChange={setDays} creatable />
        </Field>
        <Field label="Cargando">
          <Combobox loading options={[]} onChange={() => {}} />
        </Field>
        <Field label="Apagado">
          <Input disabled value="No se puede cambiar" />
        </Field>
        <Field label="Caducidad" optional error={expiry === PARTIAL_DAY && BAD_DAY_TEXT}>
          <PartialDayInput data-own-partial-error value={expiry} onChange={setExpiry} />
        </Field>
        <Field label={`Avisar con ${notice} días`}>
          <Slider
            min={3}
            max={15}
            value={notice}
            endTextOf={(days) => `${days} días`}
            aria-label="Días de aviso"
            onValueChange={setNotice}
          />
        </Field>
      </div>
      <Textarea aria-label="Notas" placeholder="Notas" error="Máximo 200 letras" />
      <Input
        type="search"
        aria-label="Buscar"
        placeholder="Buscar"
        value={search}
        onChange={(event) => setSearch(event.target.value)}
      />
    </Section>
  );
}

export const group: KitGroup = {
  title: 'Campos',
  sections: [Fields, Choices],
};
