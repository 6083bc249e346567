/** Creates an agreement, or edits the one that it is given. */
import { changedValues } from '@/common/ui/forms/changed-values';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useStoredForm } from '@/common/ui/forms/use-stored-form';
import type { CorporateAgreement } from '@main/powersync/tables/row-types';
import type { AgreementFields } from '../records/agreements-local-service';
import { useCreateCorporateAgreement, useUpdateCorporateAgreement } from '../records/use-agreement-changes';
import { reportOutcome } from '../report-outcome';
import { BenefitFields, CompanyFields, ValidityFields } from './agreement-fields';
import { agreementSchema, agreementValuesOf } from './agreement-form';

interface AgreementDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /**
   * Its presence alone decides between editing and creating: the texts, the starting values and
   * the write all follow from it.
   */
  agreement?: CorporateAgreement;
  onCreated?: (id: string) => void;
}

export function AgreementDialog({ open, onOpenChange, agreement, onCreated }: AgreementDialogProps) {
  // Form values, not the record: null texts are '' here. They serve as the start of the form and,
  // in save, as what the new data is compared with.
  const stored = agreementValuesOf(agreement);
  const form = useStoredForm(agreementSchema, stored);
  const creation = useCreateCorporateAgreement();
  const update = useUpdateCorporateAgreement();

  const save = (data: AgreementFields) =>
    reportOutcome(async () => {
      if (agreement) {
        // The stored values go through the same schema as the submitted ones, so both sides have
        // the same shape: an empty RFC is null in each and doesn't look like a change. If the
        // saved record no longer meets the rules, there is no `data` to compare with and the whole
        // form is written.
        const before = agreementSchema.safeParse(stored).data;
        await update.mutateAsync({
          id: agreement.id,
          data: before ? changedValues(data, before, 'name', 'code') : data,
        });
        return 'Convenio actualizado';
      }
      // Creation must finish first, since the id comes from its result. If it fails, onCreated
      // isn't called.
      const { id } = await creation.mutateAsync(data);
      onCreated?.(id);
      return 'Convenio creado';
    });

  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      size="wide"
      title={agreement ? 'Editar convenio' : 'Nuevo convenio'}
      description="La empresa acredita a sus empleados y a cambio recomienda el gimnasio."
      submitLabel={agreement ? 'Guardar' : 'Crear convenio'}
      onSubmit={save}
    >
      <CompanyFields form={form} />
      <BenefitFields form={form} agreement={agreement} />
      <ValidityFields form={form} />
    </FormDialog>
  );
}
