/** Tables, tabs and accordions. */
import { Bell, Package, Pencil } from 'lucide-react';
import { RowActionsMenu } from '@/common/data-table/row-actions-menu';
import { Accordion, AccordionContent, AccordionItem, AccordionTrigger } from '@/common/ui/controls/accordion';
import { Disclosure } from '@/common/ui/controls/disclosure';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { EmptyStateCard } from '@/common/ui/feedback/empty-state-card';
import { SkeletonRows } from '@/common/ui/feedback/skeleton';
import { toast } from '@/common/ui/feedback/toast';
import { Checkbox } from '@/common/ui/fields/checkbox';
import { CellText, Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { Section, type KitGroup } from '../section';

/**
 * Shows the controls in fixed states. The index drives the sample table: row 1, 'Proteína', is
 * marked through data-state and its checkbox, and has the note 'SKU: 7501' and the price (1 + 1) *
 * 15, so '$30.00'. The dollar sign before the brace is plain JSX text, not a template. The header
 * checkbox is indeterminate to match one marked row of three. Names serve as keys, so they must
 * differ. In the accordion, defaultValue names the first item by its value 'a', so the two must
 * change together.
 */
const Structure = () => (
  <Section title="Tablas, pestañas y plegables">
    <DynamicTabs
      tabs={[
        {
          key: 'tabla',
          label: 'Tabla',
          icon: Package,
          content: (
            <Table containerClassName="in-[.glass-card]:rounded-control in-[.glass-card]:border">
              <TableHeader>
                <TableRow>
                  <TableHead>
                    <Checkbox aria-label="Todas" checked="indeterminate" />
                  </TableHead>
                  <TableHead>Producto</TableHead>
                  <TableHead className="text-right">Precio</TableHead>
                  <TableHead pinned>Acciones</TableHead>
                </TableRow>
              </TableHeader>
              <TableBody>
                {['Agua 600 ml', 'Proteína', 'Toalla'].map((name, index) => (
                  <TableRow key={name} data-state={index === 1 ? 'selected' : undefined}>
                    <TableCell>
                      <Checkbox aria-label={name} checked={index === 1} />
                    </TableCell>
                    <TableCell minWidth="10rem" className="w-full font-medium">
                      <CellText note={`SKU: 750${index}`}>{name}</CellText>
                    </TableCell>
                    <TableCell className="text-right">${(index + 1) * 15}.00</TableCell>
                    <TableCell pinned>
                      <RowActionsMenu
                        label={`Acciones de ${name}`}
                        groups={[[{ action: 'edit', label: 'Editar', Icon: Pencil }]]}
                        onAction={() => toast(name)}
                      />
                    </TableCell>
                  </TableRow>
                ))}
              </TableBody>
            </Table>
          ),
        },
        { key: 'carga', label: 'Cargando', icon: Bell, content: <SkeletonRows rows={4} columns={3} /> },
      ]}
    />
    <Accordion defaultValue={['a']}>
      <AccordionItem value="a">
        <AccordionTrigger>¿Dónde se muestra?</AccordionTrigger>
        <AccordionContent className="text-secondary">En la columna Vence de la lista de socios.</AccordionContent>
      </AccordionItem>
      <AccordionItem value="b">
        <AccordionTrigger>¿Quién lo ve?</AccordionTrigger>
        <AccordionContent className="text-secondary">Recepción y gerencia.</AccordionContent>
      </AccordionItem>
    </Accordion>
    <Disclosure title="Ayuda">Un solo panel, cerrado al principio.</Disclosure>
    <EmptyStateCard
      icon={<Package />}
      title="Todavía no hay productos"
      description="Los que registres aquí se pueden vender en el punto de venta."
      actionButton={{ label: 'Registrar producto', onClick: () => {} }}
    />
  </Section>
);

/**
 * The kit page's glob imports the export called 'group' from each file here, so the constant must
 * keep this name. The tab's address comes from the file name, '#tables', and title is its label in
 * the navigation. The array holds the component itself, not an element: the page creates the
 * elements and keys them by position. A further section is added as another component and lands in
 * the next free cell of the two-column grid.
 */
export const group: KitGroup = {
  title: 'Tablas',
  sections: [Structure],
};
