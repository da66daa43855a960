import type { BuildTemplate, BuildTemplateValidation } from '../../modules/economy/templates/buildTemplate.ts';

/** A refusal of any command of the template library; which members it has depends on the reason. */
export type TemplateRefusal = {
  success: false;
  /** Absent when the file dialog or the chosen file is at fault: then the code says all. */
  reason?: string;
  code?: string;
  message?: string;
  blocker?: { code: string; validation?: BuildTemplateValidation; id?: string; field?: string };
  validation?: BuildTemplateValidation | null;
  /** The workspace's revision that carries a change which this device could not save. */
  sharedRevision?: number;
};

export type TemplateAnswer<Success extends object> =
  ({ success: true; sharedRevision?: number } & Success) | TemplateRefusal;

export type TemplateListAnswer = TemplateAnswer<{ templates: readonly BuildTemplate[] }>;
export type TemplateChangeAnswer = TemplateAnswer<{ templates: readonly BuildTemplate[]; template: BuildTemplate }>;
export type TemplateCatalogAnswer = { success: true; catalog: { key: string; gid: number }[] };
export type TemplateExportAnswer = TemplateAnswer<{ fileName: string }>;

/** The steps are those that were passed, finished or not. */
export type StepOrderAnswer = TemplateAnswer<{ steps: readonly { readonly id: string }[]; changed: boolean }>;
