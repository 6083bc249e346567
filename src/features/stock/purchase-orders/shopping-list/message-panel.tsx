/** The text of the shopping list, how it is written, and each supplier's part of it. */
import { useId } from 'react';
import { openWhatsApp } from '@/common/links/outside-links';
import { isTooLongForWhatsApp } from '@/common/text/whatsapp';
import { Button } from '@/common/ui/controls/button';
import { Field } from '@/common/ui/fields/field';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { ORDER_TOO_LONG } from '../records/whatsapp-order';
import { AGRUPACIONES, FORMATOS, MAX_NOTA, type PreferenciasDeLaLista } from './list-preferences';
import { agruparRenglones, type OpcionesDelTexto, type RenglonDeLaLista, textoDeLaLista } from './list-text';

/**
 * The parent builds the text from these same lines and options. They are still needed here because
 * each supplier's part is written again from them, with other rules than the full list.
 */
interface MessagePanelProps {
  text: string;
  lines: readonly RenglonDeLaLista[];
  options: OpcionesDelTexto;
  /**
   * False while no product is ticked with a valid quantity, or while one ticked quantity is
   * invalid. It disables the supplier buttons before their length check gives a reason.
   */
  canShare: boolean;
  /** False hides the choice: the viewer may not see every cost. */
  canIncludeCost: boolean;
  /**
   * Takes just the fields that changed. The parent merges them into the rest and saves the result,
   * so a caller must not fill in the others.
   */
  onPreferences: (changes: Partial<PreferenciasDeLaLista>) => void;
  /**
   * Apart from onPreferences because this choice isn't saved: the parent holds it in plain state
   * that starts as false.
   */
  onIncludeCost: (isIncluded: boolean) => void;
  /**
   * Tells the parent that the list was put to use, just as its own copy and WhatsApp buttons do.
   */
  onSent: () => void;
}

export function MessagePanel(props: MessagePanelProps) {
  const { text, lines, options, canShare, canIncludeCost, onPreferences, onIncludeCost, onSent } = props;
  const preview = useId();
  // Parts exist only while the list is grouped by supplier. A group whose phone is null is dropped
  // because there is nobody to open a chat with, so with three suppliers and two phones there are
  // two buttons, and the third supplier's products still appear in the full text.
  const parts =
    options.groupBy === 'proveedor' ? agruparRenglones(lines, 'proveedor').filter(({ phone }) => phone !== null) : [];
  return (
    <section aria-label="Mensaje" className="flex flex-col">
      <div className="grid grid-cols-2 gap-x-3">
        <Field label="Agrupar por">
          <SelectField
            value={options.groupBy}
            onValueChange={(groupBy) => onPreferences({ groupBy: groupBy as PreferenciasDeLaLista['groupBy'] })}
          >
            {Object.entries(AGRUPACIONES).map(([key, label]) => (
              <SelectItem key={key} value={key}>
                {label}
              </SelectItem>
            ))}
          </SelectField>
        </Field>
        <Field label="Formato">
          <SelectField
            value={options.format}
            onValueChange={(format) => onPreferences({ format: format as PreferenciasDeLaLista['format'] })}
          >
            {Object.entries(FORMATOS).map(([key, label]) => (
              <SelectItem key={key} value={key}>
                {label}
              </SelectItem>
            ))}
          </SelectField>
        </Field>
        <LabeledCheckbox
          label="Mostrar existencias"
          checked={options.includeStock}
          onCheckedChange={(includeStock) => onPreferences({ includeStock })}
        />
        {canIncludeCost && (
          <LabeledCheckbox
            label="Incluir costo estimado"
            checked={options.includeCost}
            onCheckedChange={onIncludeCost}
          />
        )}
      </div>
      <Field label="Nota para quien compra" mark="optional" className="mt-2">
        <Textarea
          rows={2}
          maxLength={MAX_NOTA}
          placeholder="Ej. Comprar antes del viernes; pagar con la tarjeta del gimnasio."
          value={options.note}
          onChange={({ target }) => onPreferences({ note: target.value })}
        />
      </Field>
      <h3 id={preview} className="mb-1 text-sm font-medium">
        Vista previa
        {options.format === 'whatsapp' && (
          <span className="font-normal text-secondary"> · WhatsApp pone en negritas lo que va entre *</span>
        )}
      </h3>
      <pre
        aria-labelledby={preview}
        className="rounded-control border border-line bg-recessed p-3 font-sans text-sm wrap-anywhere whitespace-pre-wrap select-text"
      >
        {text}
      </pre>
      {parts.length > 0 && (
        <div className="mt-3 flex flex-col gap-1.5">
          <h3 className="text-sm font-medium">Enviar a cada proveedor (su parte, sin existencias ni costos)</h3>
          <div className="flex flex-wrap gap-2">
            {parts.map(({ key, title, phone, lines: own }) => {
              // The audience is spread last so that it wins over the options. With 'pedido' the
              // text leaves out stock and cost even when both are ticked for the full list,
              // because the supplier is the one who reads it. The note and the format still come
              // from the same options.
              const part = textoDeLaLista(own, { ...options, audience: 'pedido' });
              return (
                <Button
                  key={key}
                  variant="neutral"
                  size="small"
                  disabled={!canShare}
                  disabledReason={canShare && isTooLongForWhatsApp(part) && ORDER_TOO_LONG}
                  onClick={() => {
                    // The phone can't be null here, since parts kept the groups that have one. The
                    // part sent is the same string whose length decided whether the button was
                    // enabled.
                    openWhatsApp(phone!, part);
                    onSent();
                  }}
                >
                  {title} ({own.length})
                </Button>
              );
            })}
          </div>
        </div>
      )}
    </section>
  );
}
