/** The copy button and the guard of unsaved changes. */
import { useState } from 'react';
import { Button } from '@/common/ui/controls/button';
import { CopyButton } from '@/common/ui/controls/copy-button';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { UnsavedChangesGuard, useDiscardConfirmation } from '@/common/ui/forms/unsaved-changes-guard';
import { Sheet, SheetBody, SheetContent, SheetHeader, SheetTitle } from '@/common/ui/overlays/sheet';
import { type KitGroup, Row, Section } from '../section';

/**
 * The last button pairs its empty value with disabled, since there is nothing to copy. The second
 * passes its own success message, which has to change together with what the button copies.
 */
const Copying = () => (
  <Section title="Copiar">
    <Row>
      <CopyButton value="CEN-00001" />
      <CopyButton value="CEN-00001" text size="small" success="Identificador copiado." />
      <CopyButton value="CEN-00001" iconOnly>
        Copiar folio
      </CopyButton>
      <CopyButton value="" disabled />
    </Row>
  </Section>
);

/**
 * The guard is armed just while the field holds text, so typing a name and then clearing it
 * disarms the guard again. Nothing is trimmed, so a single space counts as a change. The what text
 * is rebuilt on each render: typing Caja gives «los cambios de «Caja»».
 */
function GuardedPage() {
  const [name, setName] = useState('');
  return (
    <Section title="Cambios sin guardar en una página" note="escribe algo y cambia de pestaña o regresa">
      <Field label="Nombre del rol">
        <Input value={name} onChange={(event) => setName(event.target.value)} />
      </Field>
      <UnsavedChangesGuard guardsHistory when={name !== ''} what={`los cambios de «${name}»`} />
    </Section>
  );
}

/**
 * Opening and closing take different paths. The button sets open directly, while a change
 * requested by the sheet goes through confirmDiscard, which receives the closing as a callback.
 * The handler ignores its argument, so any such request is treated as a close.
 */
function GuardedSheet() {
  const [open, setOpen] = useState(false);
  const [notes, setNotes] = useState('');
  const { confirmDiscard, discardDialog } = useDiscardConfirmation({
    when: notes !== '',
    what: 'las notas',
    // The notes live in this component and not inside the sheet, so closing alone would keep them
    // and show them on the next opening. Clearing them also turns the when condition false again.
    onDiscard: () => setNotes(''),
  });
  return (
    <Section title="Cambios sin guardar en un panel" note="escribe algo y ciérralo">
      <Row>
        <Button variant="neutral" onClick={() => setOpen(true)}>
          Abrir notas
        </Button>
      </Row>
      <Sheet open={open} onOpenChange={() => confirmDiscard(() => setOpen(false))}>
        <SheetContent>
          <SheetHeader>
            <SheetTitle>Notas del socio</SheetTitle>
          </SheetHeader>
          <SheetBody>
            <Field label="Notas">
              <Input value={notes} onChange={(event) => setNotes(event.target.value)} />
            </Field>
          </SheetBody>
          {discardDialog}
        </SheetContent>
      </Sheet>
    </Section>
  );
}

export const group: KitGroup = { title: 'Copiar y descartar', sections: [GuardedPage, GuardedSheet, Copying] };
