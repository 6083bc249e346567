/** The two tabs that a new employee and a known one are entered in. */
import { Briefcase, CalendarClock, Siren, User } from 'lucide-react';
import type { ReactNode } from 'react';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@/common/ui/controls/tabs';
import { SectionHeader } from '@/common/ui/display/section-header';
import { Alert } from '@/common/ui/feedback/alert';
import { Input } from '@/common/ui/fields/input';
import { PhoneInput } from '@/common/ui/fields/phone-input';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import type { ZodForm } from '@/common/ui/forms/use-zod-form';
import { employees } from '@main/powersync/tables/staff.tables';
import type { EmployeeFormState } from './employee-form';
import { WeekFields } from './week-fields';

export type EmployeeFormTab = 'personal' | 'schedule';

interface EmployeeFormShellProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  form: ZodForm<EmployeeFormState>;
  title: string;
  description: string;
  submitLabel: string;
  /**
   * Not optional, though it may be undefined: each caller has to say whether something keeps the
   * form from being submitted.
   */
  disabledReason: string | undefined;
  /** How many fields of the identity are. */
  alsoInvalid?: number;
  /**
   * The open tab is held by the caller, which can then switch it by itself, for instance after a
   * refused submit.
   */
  tab: EmployeeFormTab;
  onTab: (tab: EmployeeFormTab) => void;
  /**
   * May return a promise; it is handed on to FormDialog untouched.
   */
  onSubmit: (values: EmployeeFormState) => unknown;
  notice?: ReactNode;
  /**
   * Identity and employment arrive as finished nodes, so the shell needs to know nothing of how a
   * new employee's fields differ from a known one's.
   */
  identity: ReactNode;
  employment: ReactNode;
  /** Above the week: why it won't be saved. */
  weekNotice?: ReactNode;
  /**
   * Locks the inputs of the week and nothing more. Whether the week is sent is decided in the
   * caller's onSubmit, so the two have to agree.
   */
  isWeekReadOnly?: boolean;
}

/**
 * One column on narrow screens and two from sm on. The selectors pick direct child divs that hold
 * an h2 directly, the section headings, and stretch them over both columns.
 */
const PANEL =
  'grid grid-cols-1 gap-x-4 gap-y-1.5 pt-3 sm:grid-cols-2 [&>div:has(>h2)]:my-1.5 [&>div:has(>h2)]:sm:col-span-2';

/**
 * Draws both tabs inside one FormDialog, so a single submit covers them together. The week is one
 * form field whose value is the whole list of days: WeekFields receives it and reports a change
 * through onChange. Without isWeekReadOnly the week can be edited.
 */
export function EmployeeFormShell(props: EmployeeFormShellProps) {
  // Whatever isn't taken out here goes to FormDialog through the spread, including the notice, the
  // texts and the count of invalid identity fields. A prop added for the shell's own use must
  // therefore be named in this line, or it ends up there as well.
  const { form, tab, onTab, identity, employment, weekNotice, isWeekReadOnly = false, ...dialog } = props;
  const { control } = form;
  return (
    <FormDialog {...dialog} form={form} size="wide" busyLabel="Guardando...">
      <Tabs value={tab} onValueChange={(next) => onTab(next as EmployeeFormTab)} className="sm:col-span-2">
        <TabsList>
          <TabsTrigger value="personal">Información Personal</TabsTrigger>
          <TabsTrigger value="schedule">Horario de Trabajo</TabsTrigger>
        </TabsList>
        {/* Both stay, so that an error in a field of the other one is still found. */}
        <TabsContent value="personal" keepMounted className={PANEL}>
          <SectionHeader number="01" title="Información Personal" icon={<User aria-hidden />} />
          {identity}
          <SectionHeader number="02" title="Información Laboral" icon={<Briefcase aria-hidden />} />
          {employment}
          <SectionHeader number="03" title="Contacto de Emergencia" icon={<Siren aria-hidden />} />
          <FormField control={control} name="emergencyContactName" label="Nombre del Contacto">
            {(field) => (
              <Input
                {...field}
                autoComplete="off"
                maxLength={employees.columns.emergency_contact_name.maxLength}
                placeholder="Nombre completo"
              />
            )}
          </FormField>
          <FormField control={control} name="emergencyContactPhone" label="Teléfono del Contacto">
            {(field) => <PhoneInput {...field} placeholder="555-123-4567" />}
          </FormField>
        </TabsContent>
        <TabsContent value="schedule" keepMounted className="flex flex-col gap-3 py-3">
          <SectionHeader number="01" title="Horario Semanal" icon={<CalendarClock aria-hidden />} />
          {weekNotice}
          <FormField control={control} name="week" label="Días laborales">
            {({ value, onChange, disabled }) => (
              <WeekFields value={value} onChange={onChange} disabled={disabled || isWeekReadOnly} />
            )}
          </FormField>
          <Alert title="Configuración de Horarios">
            Activa los días laborales y configura los horarios de entrada y salida. Los días desmarcados se considerarán
            como días de descanso.
          </Alert>
        </TabsContent>
      </Tabs>
    </FormDialog>
  );
}
