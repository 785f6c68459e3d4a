export { ShiftFilterSetting } from './shift-filter-setting';
