export { cn } from '@zentrove/ui';
