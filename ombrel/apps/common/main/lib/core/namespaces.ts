// The interface's namespaces, empty here. Each folder fills its own and declares its type by extending the interface; code
// below can then name a class above it without loading it. Plug-ins and customisation scripts find the same objects on the
// window, as `Common`.

export interface CommonUI {}
export interface CommonUtils {}
export interface CommonViews {}
export interface CommonControllers {}
export interface CommonModels {}
export interface CommonCollections {}
export interface CommonComponent {}
export interface CommonDefine {}
export interface CommonUtil {}

export interface Common {
  UI: CommonUI;
  Utils: CommonUtils;
  Views: CommonViews;
  Controllers: CommonControllers;
  Models: CommonModels;
  Collections: CommonCollections;
  component: CommonComponent;
  define: CommonDefine;
  util: CommonUtil;
}

export const Common = {
  UI: {},
  Utils: {},
  Views: {},
  Controllers: {},
  Models: {},
  Collections: {},
  component: {},
  define: {},
  util: {},
} as Common;
