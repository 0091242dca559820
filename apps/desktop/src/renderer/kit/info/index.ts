export { Info_Page, type Info_PageProps } from './info-page.tsx';
export { Info_Section, type Info_SectionProps } from './info-section.tsx';
export { Info_Table, type Info_TableProps, type Info_TableRowProps } from './info-table.tsx';
export {
  Info_DataTable,
  SortableHeader,
  type ColumnDef,
  type Info_DataTableProps,
} from './info-data-table.tsx';
export { Info_Alert, type Info_AlertProps } from './info-alert.tsx';
export {
  Info_GroupedList,
  type Info_GroupedListGroupProps,
  type Info_GroupedListItemProps,
  type Info_GroupedListProps,
} from './info-grouped-list.tsx';
export {
  Info_Badge,
  Info_StatusBadge,
  type BadgeColor,
  type Info_BadgeProps,
  type Info_StatusBadgeProps,
} from './info-badge.tsx';
export { Info_Markdown, type Info_MarkdownProps } from './info-markdown.tsx';
export {
  PermissionsDataTable,
  type PermissionAccess,
  type PermissionRow,
  type PermissionType,
} from './permissions-data-table.tsx';
export { ToolsDataTable, type ToolPermission, type ToolRow } from './tools-data-table.tsx';
export { LabelsDataTable } from './labels-data-table.tsx';
export { AutoRulesDataTable } from './auto-rules-data-table.tsx';
