package org.json;

import org.jetbrains.annotations.Nullable;

public class JSONObject {
  public JSONObject() {}
  public JSONObject(String json) throws JSONException {}
  public int getInt(String name) throws JSONException { return 0; }
  public String getString(String name) throws JSONException { return null; }
  public boolean optBoolean(@Nullable String name) { return false; }
  public JSONObject put(String name, boolean value) throws JSONException { return null; }
  public JSONObject put(String name, int value) throws JSONException { return null; }
  public JSONObject put(String name, Object value) throws JSONException { return null; }
}
