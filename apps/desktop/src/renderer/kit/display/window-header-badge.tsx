export {
  PREVIEW_BADGE_VARIANTS as BADGE_VARIANTS,
  PreviewHeader as WindowHeader,
  PreviewHeaderBadge as WindowHeaderBadge,
  type PreviewBadgeVariant as BadgeVariant,
  type PreviewHeaderBadgeProps as WindowHeaderBadgeProps,
  type PreviewHeaderProps as WindowHeaderProps,
} from '@zentrove/ui';
