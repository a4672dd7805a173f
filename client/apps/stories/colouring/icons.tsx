/*
 * Three line icons, a printer, a sheet with a turning arrow and four inward corners, drawn as
 * paths within 24 by 24 units; the shared Drawing gets whatever props the caller gives.
 */
import { Drawing, type IconProps } from '../../../kit/Drawing'

export const PrintIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M7.4 8.6V3.8h9.2v4.8M7.2 16.6H5.4c-1 0-1.8-.8-1.8-1.8v-4.4c0-1 .8-1.8 1.8-1.8h13.2c1 0 1.8.8 1.8 1.8v4.4c0 1-.8 1.8-1.8 1.8h-1.8" />
    <path d="M7.4 13.4h9.2v6.8H7.4z" />
  </Drawing>
)

export const RotateIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M3.8 9.6h9.4v10.6H3.8z" />
    <path d="M10.4 4.6h4.2c3 0 5.2 2.2 5.2 5.2v3.4M17 10.8l2.8 2.8 2.6-2.8" />
  </Drawing>
)

export const FitIcon = (props: IconProps) => (
  <Drawing {...props}>
    <path d="M9.2 4v5.2H4M14.8 4v5.2H20M9.2 20v-5.2H4M14.8 20v-5.2H20" />
  </Drawing>
)
