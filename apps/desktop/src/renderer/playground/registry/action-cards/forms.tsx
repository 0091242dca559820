import { cn } from '@zentrove/ui';
import { ClipboardList, CreditCard } from 'lucide-react';
import { FIELD, Input } from '../../../kit/forms/input.tsx';
import { Textarea } from '../../../kit/forms/textarea.tsx';
import { field } from '../props.ts';
import { cardEntry, connection } from './card-entry.tsx';
import { BRAND, MetaRow, SampleCard } from './card-parts.tsx';

export const paymentLink = cardEntry({
  id: 'action-card-payment',
  name: 'Payment Link',
  description: 'Stripe payment link card',
  component: PaymentLinkCardSample,
  props: [
    field('amount', 'Amount', '$99', '$99.00'),
    field('currency', 'Currency', 'USD', 'USD'),
    connection('Stripe connected'),
  ],
  variants: [
    {
      name: 'Default',
      description: 'Monthly sub',
      props: {
        amount: '$99.00',
        currency: 'USD',
        description: 'Pro Plan, monthly subscription',
        sourceConnected: true,
      },
    },
    {
      name: 'Disconnected',
      description: 'Stripe not connected',
      props: {
        amount: '$499.00',
        currency: 'USD',
        description: 'Business Plan, paid yearly',
        sourceConnected: false,
      },
    },
  ],
  mockData: () => ({ description: 'Pro Plan' }),
});

function PaymentLinkCardSample(props: {
  amount: string;
  currency: string;
  description: string;
  sourceConnected?: boolean;
}) {
  const amount = `${props.amount} ${props.currency}`;
  return (
    <SampleCard
      icon={<CreditCard />}
      title="Payment Link"
      tag={amount}
      brandColor={BRAND.stripe}
      sourceConnected={props.sourceConnected}
      actions={{ Copy: 'Copy', 'Create Link': 'Create link' }}
    >
      <MetaRow label="Amount" value={<span className="text-[18px] font-medium">{amount}</span>} />
      <MetaRow label="Description" value={props.description} />
    </SampleCard>
  );
}

interface FormField {
  label: string;
  type: 'text' | 'textarea' | 'select';
  placeholder?: string;
  /** What can be selected. */
  options?: string[];
}

export const form = cardEntry({
  id: 'action-card-form',
  name: 'Form Input',
  description: 'Interactive form with text inputs, selects, and textareas',
  component: FormInputCardSample,
  props: [field('title', 'Form title', 'Form title', 'New Issue')],
  variants: [
    {
      name: 'Issue Form',
      description: 'Bug report form',
      props: {
        title: 'Report a Bug',
        fields: [
          { label: 'Title', type: 'text', placeholder: 'Brief description...' },
          {
            label: 'Priority',
            type: 'select',
            placeholder: 'Select priority',
            options: ['Critical', 'High', 'Medium', 'Low'],
          },
          { label: 'Description', type: 'textarea', placeholder: 'Steps to reproduce...' },
        ],
      },
    },
    {
      name: 'Contact Form',
      description: 'Simple contact form',
      props: {
        title: 'Contact Us',
        fields: [
          { label: 'Name', type: 'text', placeholder: 'Your name' },
          { label: 'Email', type: 'text', placeholder: 'you@example.com' },
          { label: 'Message', type: 'textarea', placeholder: 'How can we help?' },
        ],
      },
    },
  ],
  mockData: () => ({ fields: [{ label: 'Name', type: 'text' as const, placeholder: 'Name' }] }),
});

function FormInputCardSample({ title, fields }: { title: string; fields: FormField[] }) {
  return (
    <SampleCard icon={<ClipboardList />} title={title} actions={{ Clear: 'Clear', Submit: 'Submit' }}>
      <div className="space-y-4">
        {fields.map((field) => (
          <label key={field.label} className="block space-y-1.5">
            <span className="block font-medium">{field.label}</span>
            <FieldControl {...field} />
          </label>
        ))}
      </div>
    </SampleCard>
  );
}

function FieldControl({ type, placeholder, options = [] }: FormField) {
  if (type === 'textarea') {
    return <Textarea rows={3} placeholder={placeholder} className="field-sizing-fixed" />;
  }
  if (type !== 'select') return <Input placeholder={placeholder} />;
  return (
    <select className={cn(FIELD, 'h-9 px-2 has-[[value=""]:checked]:text-muted-foreground')}>
      <option value="">{placeholder ?? 'Select...'}</option>
      {options.map((option) => (
        <option key={option} className="text-foreground">
          {option}
        </option>
      ))}
    </select>
  );
}
